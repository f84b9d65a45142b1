import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../base/config/buildConfig'
import { PageStack } from '../base/frame/PageStack'

/** The layout of the developer pages. In builds without them, their addresses open the home screen. */
export function DevLayout() {
  return DEV_PAGES ? <PageStack /> : <Redirect href="/" />
}
