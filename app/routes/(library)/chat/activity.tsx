import { Redirect } from 'expo-router'

/** For older links to the list of the Librarian's changes. */
export default function ChatActivityRoute() {
  return <Redirect href="/settings" />
}
