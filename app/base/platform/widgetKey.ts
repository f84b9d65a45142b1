import { storedId } from './storedId'

/** Part of the links in the app's own widget. Web pages can open the same link, but don't know the key. */
export const getWidgetKey = storedId('fendles.widget.key')
