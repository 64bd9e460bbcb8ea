import '@/core/olderBrowsers'
import '@/ui/styles'
import { firstTexts } from './firstTexts'
import { startApplication } from './startApplication'

void firstTexts.then(startApplication)
