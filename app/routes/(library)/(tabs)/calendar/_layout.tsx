import { PageStack } from '@fendles/app/base/frame/PageStack'

/** When a link opens a day, the calendar is the page below it. */
export const unstable_settings = { anchor: 'index' }

export default PageStack
