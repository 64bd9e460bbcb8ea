import type { NavigationGuardWithThis } from 'vue-router'
import { loginPageUrl } from '@/services/loginPage'

/**
 * Leaves for the login page, which is a page of its own. It takes the place of the current history
 * entry, and the navigation inside the application ends here.
 */
export function authPageGuard(path: string): NavigationGuardWithThis<undefined> {
  return (to) => {
    window.location.replace(loginPageUrl(path, to.query))
    return false
  }
}
