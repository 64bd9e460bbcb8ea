import { type AsyncComponentLoader, type Component, defineAsyncComponent } from 'vue'
import MissingPart from '@/ui/MissingPart.vue'

/** An asynchronous component that always has its place on the screen: if it can't be loaded, that says so. */
export const panelPart = <Part extends Component>(loader: AsyncComponentLoader<Part>): Part =>
  defineAsyncComponent({ loader, errorComponent: MissingPart })
