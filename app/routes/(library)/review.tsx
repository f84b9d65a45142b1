import { Redirect } from 'expo-router'

/** Redirects older links. */
export default function ReviewRoute() {
  return <Redirect href="/catch-up" />
}
