import { Redirect } from 'expo-router'
import { useAuth } from '../account/auth'
import { PageStack } from '../frame/PageStack'
// In browsers each page is loaded when it shows. This one comes with the app instead of after the
// library has opened.
import '../home/HomeScreen'
import { PhoneLibraryGate } from '../library/PhoneLibraryGate'
import { FirstRunAiChoice } from './FirstRunAiChoice'
import { phoneRuntime } from './startApp'

/** Every page below it has a signed-in person and their open library. */
export function LibraryLayout() {
  const person = useAuth()
  if (person === null) return <Redirect href="/sign-in" />
  return (
    <PhoneLibraryGate runtime={phoneRuntime} person={person.id}>
      <FirstRunAiChoice>
        <PageStack />
      </FirstRunAiChoice>
    </PhoneLibraryGate>
  )
}
