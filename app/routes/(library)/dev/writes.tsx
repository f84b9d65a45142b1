import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../../../base/config/buildConfig'
import { WritesPage } from '../../../dev/WritesPage'

export default function WritesRoute() {
  return DEV_PAGES ? <WritesPage /> : <Redirect href="/" />
}
