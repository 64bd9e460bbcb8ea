import type { LocationQuery } from 'vue-router'
import { returnFromLogin } from '@/services/loginPage'

/** Where the user came from, and what they were about to do there. */
export interface LoginOrigin {
  redirect: string
  pendingAction?: string
}

export function loginOrigin({ redirect, pendingAction }: LocationQuery): LoginOrigin {
  return {
    redirect: textOf(redirect) ?? '/',
    ...(textOf(pendingAction) ? { pendingAction: textOf(pendingAction) } : {}),
  }
}

export function returnToOrigin(query: LocationQuery): Promise<void> {
  const { redirect, pendingAction } = loginOrigin(query)
  return returnFromLogin(redirect, { pendingAction })
}

function textOf(value: LocationQuery[string] | undefined): string | undefined {
  return typeof value === 'string' && value ? value : undefined
}
