import { Redirect } from 'expo-router'

/** Android hands the app the address that ends a single sign-on, which the sign-in already has. */
export default function SsoCallback() {
  return <Redirect href="/sign-in" />
}
