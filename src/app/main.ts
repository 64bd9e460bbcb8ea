import '@/core/olderBrowsers'
import '@/ui/styles'
import { startApplication } from './startApplication'

startApplication()
