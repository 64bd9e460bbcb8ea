import { b2i } from '@/core/kestrune/position/geometry'

export function jieqiSquareName(square: number): string {
  return b2i[square]
}

/** Takes a square's name only: file letter, then the rank digit from red's side. */
export function jieqiSquareFromName(name: string): number {
  return (9 - Number(name.charAt(1))) * 9 + name.charCodeAt(0) - 97
}

export function jieqiMoveName({ from, to }: { from: number; to: number }): string {
  return jieqiSquareName(from) + jieqiSquareName(to)
}
