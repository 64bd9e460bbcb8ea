/*
 * Starts the login page once its texts arrive, or calls endStart if they fail.
 */
import '@/core/olderBrowsers'
import '@/ui/styles'
import { endStart } from '../endStart'
import { firstTexts } from './firstTexts'
import { startLoginPage } from './startLoginPage'

void firstTexts.then(startLoginPage, endStart)
