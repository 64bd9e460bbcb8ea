import type { LocationQuery } from 'vue-router'
import { textOf } from '@/core/records/jsonValue'
import { returnFromLogin } from '@/services/loginPage'

/** Where the user came from, and what they were about to do there. */
export interface LoginOrigin {
  redirect: string
  pendingAction?: string
}

export function loginOrigin(query: LocationQuery): LoginOrigin {
  const pendingAction = textOf(query.pendingAction)
  return { redirect: textOf(query.redirect) || '/', ...(pendingAction && { pendingAction }) }
}

export function returnToOrigin(query: LocationQuery): Promise<void> {
  const { redirect, pendingAction } = loginOrigin(query)
  return returnFromLogin(redirect, { pendingAction })
}
