import '@/core/olderBrowsers'
import '@/ui/styles'
import { firstTexts } from './firstRequests'
import { startApplication } from './startApplication'

void firstTexts.then(startApplication)
