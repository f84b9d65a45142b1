import { layout, space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useMe } from '../base/person/personRecord'
import { ThirdPartyAiChoice } from '../features/settings/privacy/ThirdPartyAiChoice'

/** Asks new people about AI processing, before any of their data could be sent to an AI provider. */
export function FirstRunAiChoice({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets()
  // If the answer couldn't be saved, AI stays off and the library opens anyway. The question is asked again at the
  // next start.
  const [isPutOff, setPutOff] = useState(false)
  const isAsking = useMe().data?.thirdPartyAiConsent === null && !isPutOff
  return (
    <>
      {/* The pages stay hidden until the question is answered, including from the keyboard and screen readers. */}
      <View style={isAsking ? styles.hidden : styles.shown}>{children}</View>
      {isAsking && (
        <ScrollView
          contentContainerStyle={[
            styles.column,
            { paddingTop: insets.top + space.s8, paddingBottom: insets.bottom + space.s6 },
          ]}
        >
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
