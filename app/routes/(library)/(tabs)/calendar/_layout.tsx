import { PageStack } from '@fendles/app/base/frame/PageStack'

/** The calendar lies under a day that is opened from a link, too. */
export const unstable_settings = { anchor: 'index' }

export default PageStack
