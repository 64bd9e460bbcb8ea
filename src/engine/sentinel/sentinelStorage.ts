const PREFIX = 'engine_sentinel_v2_'

/** One of the page's storages, which may be full, switched off or missing: then it holds nothing. */
export class SentinelStorage {
  constructor(private readonly open: () => Storage) {}

  read(key: string): string | null {
    return this.attempt((storage) => storage.getItem(PREFIX + key)) ?? null
  }

  readNumber(key: string): number | null {
    const number = Number.parseInt(this.read(key) ?? '', 10)
    return Number.isFinite(number) ? number : null
  }

  write(key: string, value: string | number): void {
    this.attempt((storage) => storage.setItem(PREFIX + key, String(value)))
  }

  remove(key: string): void {
    this.attempt((storage) => storage.removeItem(PREFIX + key))
  }

  private attempt<Result>(step: (storage: Storage) => Result): Result | undefined {
    try {
      return step(this.open())
    } catch {
      return undefined
    }
  }
}
