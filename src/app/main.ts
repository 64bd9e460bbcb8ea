/*
 * Starts the application once its first texts have come.
 */
import '@/core/olderBrowsers'
import '@/ui/styles'
import { endStart } from './endStart'
import { firstTexts } from './firstRequests'
import { startApplication } from './startApplication'

// As second argument, endStart answers for failed texts only, not for errors inside
// startApplication.
void firstTexts.then(startApplication, endStart)
