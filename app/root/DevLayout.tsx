import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../base/config/buildConfig'
import { PageStack } from '../base/frame/PageStack'

export function DevLayout() {
  return DEV_PAGES ? <PageStack /> : <Redirect href="/" />
}
