import { Redirect } from 'expo-router'

/**
 * Opened if Android has killed the app during a single sign-on. The app has then lost the secret that completes the
 * sign-in, so the person has to start again.
 */
export default function SsoCallback() {
  return <Redirect href="/sign-in" />
}
