import { Button, Field, Loading, Popup, Stepper, Tab, Tabs } from 'vant'
import type { App } from 'vue'

/** The control kit's components that templates use by their tag names, such as van-popup. */
const CONTROLS = [Button, Field, Loading, Popup, Stepper, Tab, Tabs]

export function installControls(app: App): void {
  // The kit makes the veil behind a popup a button without a name.
  const plainVeil = () => ({ role: undefined, tabindex: undefined })
  Popup.props.overlayProps = { type: Object, default: plainVeil }
  for (const control of CONTROLS) app.use(control)
}
