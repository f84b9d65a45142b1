import { Redirect } from 'expo-router'

/** Android may have ended the app behind the page of a single sign-on, whose secret is lost then. */
export default function SsoCallback() {
  return <Redirect href="/sign-in" />
}
