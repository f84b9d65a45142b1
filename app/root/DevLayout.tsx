import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../base/config/buildConfig'
import { PageStack } from '../base/frame/PageStack'

/** The developers' pages. In builds without them each address leads home. */
export function DevLayout() {
  return DEV_PAGES ? <PageStack /> : <Redirect href="/" />
}
