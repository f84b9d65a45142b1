import { Redirect } from 'expo-router'

/** Where older links lead for what the Librarian has done. */
export default function ChatActivityRoute() {
  return <Redirect href="/settings" />
}
