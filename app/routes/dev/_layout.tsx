import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../../base/config/buildConfig'
import { PageStack } from '../../base/frame/PageStack'

/** The developers' pages, in builds that have them. */
export default function DevLayout() {
  if (!DEV_PAGES) return <Redirect href="/" />
  return <PageStack />
}
