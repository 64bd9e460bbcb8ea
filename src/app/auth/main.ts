import '@/core/olderBrowsers'
import '@/ui/styles'
import { firstTexts } from './firstTexts'
import { startLoginPage } from './startLoginPage'

void firstTexts.then(startLoginPage)
