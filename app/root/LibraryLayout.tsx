import { Redirect } from 'expo-router'
import { useState } from 'react'
import { useAuth } from '../account/auth'
import { QuickAddLayer } from '../capture/quick-add/QuickAddLayer'
import { PhoneEditorProvider } from '../editor/host/PhoneEditorProvider'
import { PageStack } from '../frame/PageStack'
import { SignInFirst } from '../intake/SignInFirst'
import { PhoneLibraryGate } from '../library/PhoneLibraryGate'
import { PlanDayHost } from '../tasks/day/PlanDayHost'
import { FirstRunAiChoice } from './FirstRunAiChoice'
import { phoneRuntime } from './startApp'

/** Every page below it has a signed-in person and their open library. */
export function LibraryLayout() {
  const person = useAuth()
  // What was open when somebody signed out is none of the next person's business.
  const [wasOpenedSignedOut] = useState(person === null)
  if (person === null) return wasOpenedSignedOut ? <SignInFirst /> : <Redirect href="/sign-in" />
  return (
    <PhoneLibraryGate runtime={phoneRuntime} person={person.id}>
      <FirstRunAiChoice>
        <PhoneEditorProvider>
          <QuickAddLayer>
            <PageStack />
          </QuickAddLayer>
          <PlanDayHost />
        </PhoneEditorProvider>
      </FirstRunAiChoice>
    </PhoneLibraryGate>
  )
}
