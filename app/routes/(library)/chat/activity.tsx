import { Redirect } from 'expo-router'

/** Redirects older links to the list of what the Librarian has done. */
export default function ChatActivityRoute() {
  return <Redirect href="/settings" />
}
