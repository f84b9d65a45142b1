import { storedId } from '../device-storage/storedId'

/** A secret in the links of the home screen widget. Without it, the app asks before a link starts a recording. */
export const getWidgetKey = storedId('fendles.widget.key')
