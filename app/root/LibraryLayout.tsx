import { Redirect } from 'expo-router'
import { useEffect, useState } from 'react'
import { useAuth } from '../base/account/auth'
import { heldLink } from '../base/account/heldLink'
import { PageStack } from '../base/frame/PageStack'
import { PhoneLibraryGate } from '../base/library/PhoneLibraryGate'
import { SignInFirst } from '../features/capture/intake/SignInFirst'
import { QuickAddLayer } from '../features/capture/quick-add/QuickAddLayer'
import { PhoneEditorProvider } from '../parts/editor/host/PhoneEditorProvider'
import { SharingSheets } from '../parts/sharing/SharingSheets'
import { PlanDayHost } from '../parts/tasks/day/PlanDayHost'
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
          <SharingSheets />
          <LinkOpened />
        </PhoneEditorProvider>
      </FirstRunAiChoice>
    </PhoneLibraryGate>
  )
}

/** A link that waited for the sign-in has led here. */
function LinkOpened() {
  useEffect(heldLink.forget, [])
  return null
}
