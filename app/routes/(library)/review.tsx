import { Redirect } from 'expo-router'

/** Where older links lead. */
export default function ReviewRoute() {
  return <Redirect href="/catch-up" />
}
