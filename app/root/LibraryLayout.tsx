import { Redirect } from 'expo-router'
import { useEffect, useState } from 'react'
import { useAuth } from '../base/account/auth'
import { pendingLink } from '../base/account/pendingLink'
import { PageStack } from '../base/frame/PageStack'
import { PhoneLibraryGate } from '../base/library/PhoneLibraryGate'
import { SignInFirst } from '../features/capture/intake/SignInFirst'
import { QuickAddLayer } from '../features/capture/quick-add/QuickAddLayer'
import { PhoneEditorProvider } from '../parts/editor/host/PhoneEditorProvider'
import { SharingSheets } from '../parts/sharing/SharingSheets'
import { PlanDayHost } from '../parts/tasks/day/PlanDayHost'
import { FirstRunAiChoice } from './FirstRunAiChoice'
import { phoneRuntime } from './startApp'

/** The layout of all pages that need a signed-in person and an open library. */
export function LibraryLayout() {
  const person = useAuth()
  // `SignInFirst` opens the current page again after the sign-in. Don't use it if the person has
  // just signed out, because the page would then open for the next person who signs in.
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

/** Forgets the link that was waiting for the sign-in, because it has been opened now. */
function LinkOpened() {
  useEffect(pendingLink.forget, [])
  return null
}
