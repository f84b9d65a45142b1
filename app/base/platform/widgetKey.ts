import { keptId } from './keptId'

/** Links of the app's own widget carry it. Any page can make the same link, but without the key. */
export const getWidgetKey = keptId('fendles.widget.key')
