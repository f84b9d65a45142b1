import { Redirect } from 'expo-router'

/**
 * Opened if Android has killed the app during a single sign-on. The secret is lost then, so the person has to start
 * again.
 */
export default function SsoCallback() {
  return <Redirect href="/sign-in" />
}
