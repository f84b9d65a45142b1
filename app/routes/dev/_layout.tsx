import { Redirect } from 'expo-router'
import { PageStack } from '../../base/frame/PageStack'
import { DEV_PAGES } from '../../dev/devPages'

/** The developers' pages, in builds that have them. */
export default function DevLayout() {
  if (!DEV_PAGES) return <Redirect href="/" />
  return <PageStack />
}
