import '@/core/olderBrowsers'
import '@/ui/styles'
import { startLoginPage } from './startLoginPage'

startLoginPage()
