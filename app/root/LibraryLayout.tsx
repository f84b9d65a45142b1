import { ScreenInFrontContext } from '@fendles/design/layers/screenInFront'
import { useCountOpenSheet } from '@fendles/design/sheets/openSheetCount'
import { layout, space } from '@fendles/design/tokens'
import { Redirect } from 'expo-router'
import { type ReactNode, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useAuth } from '../base/account/auth'
import { pendingLink } from '../base/account/pendingLink'
import { PageStack } from '../base/frame/PageStack'
import { PageTitle } from '../base/frame/PageTitle'
import { PhoneLibraryGate } from '../base/library/PhoneLibraryGate'
import { useMe } from '../base/person/personRecord'
import { SignInFirst } from '../features/capture/intake/SignInFirst'
import { QuickAddLayer } from '../features/capture/quick-add/QuickAddLayer'
import {
  AI_CHOICE_TITLE,
  ThirdPartyAiChoice,
} from '../features/settings/privacy/ThirdPartyAiChoice'
import { PhoneEditorProvider } from '../parts/editor/host/PhoneEditorProvider'
import { SharingSheets } from '../parts/sharing/SharingSheets'
import { PlanDayHost } from '../parts/tasks/day/PlanDayHost'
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

/** Asks new people about AI processing, before any of their data could be sent to an AI provider. */
function FirstRunAiChoice({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets()
  // If the answer couldn't be saved, AI stays off and the library opens anyway. The question is asked again at the
  // next start.
  const [isPutOff, setPutOff] = useState(false)
  const isAsking = useMe().data?.thirdPartyAiConsent === null && !isPutOff
  // Messages then appear at the top. At the bottom, they would cover an answer.
  useCountOpenSheet(isAsking)
  return (
    <>
      {/* The pages stay hidden until the question is answered, including from the keyboard and screen readers. */}
      <ScreenInFrontContext value={!isAsking}>
        <View style={isAsking ? styles.hidden : styles.shown}>{children}</View>
      </ScreenInFrontContext>
      {isAsking && (
        <ScrollView
          contentContainerStyle={[
            styles.column,
            { paddingTop: insets.top + space.s8, paddingBottom: insets.bottom + space.s6 },
          ]}
        >
          <PageTitle title={AI_CHOICE_TITLE} />
          <ThirdPartyAiChoice firstRun onNotSaved={() => setPutOff(true)} />
        </ScrollView>
      )}
    </>
  )
}

const AI_CHOICE_MAX_WIDTH = 520

const styles = StyleSheet.create({
  shown: { flex: 1 },
  hidden: { display: 'none' },
  column: {
    flexGrow: 1,
    justifyContent: 'center',
    width: '100%',
    maxWidth: AI_CHOICE_MAX_WIDTH,
    alignSelf: 'center',
    paddingHorizontal: layout.gutter,
  },
})
