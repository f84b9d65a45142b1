import { PageStack } from '@fendles/app/base/frame/PageStack'

/** If a link opens a day directly, going back leads to the calendar. */
export const unstable_settings = { anchor: 'index' }

export default PageStack
