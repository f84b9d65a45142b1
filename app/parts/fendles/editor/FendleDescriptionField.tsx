import type { FendleId } from '@fendles/core/ids/recordId'
import { FENDLE_DESCRIPTION_MAX_LENGTH } from '@fendles/core/limits/limits'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import type { Fendle } from '../fendleReads'
import { useDescribeFendle } from './useDescribeFendle'
import { useEditFendle } from './useEditFendle'
import { useTextDraft } from './useTextDraft'

export function FendleDescriptionField({ fendle }: { fendle: Fendle }) {
  const { describe } = useEditFendle()
  const { secondary } = useTheme().color
  const sharing = useFendleSharing()(fendle.id)
  const stored = fendle.description ?? ''
  const draft = useTextDraft(stored, {
    save: (text) => describe(fendle, text),
    editOf: (text) => ({ kind: 'fendle description', id: fendle.id, text, over: stored }),
  })
  return (
    <>
      <SheetField
        label="Description"
        value={draft.text}
        onChangeText={draft.type}
        onBlur={() => void draft.leave()}
        multiline
        maxLength={FENDLE_DESCRIPTION_MAX_LENGTH}
        placeholder="What belongs here? Helps auto-filing."
        testID="fendle-description"
      />
      {/* The others see the description on the fendle's page. */}
      {sharing && (
        <AppText type="footnote" color={secondary} style={styles.sharing}>
          {sharing.words}
        </AppText>
      )}
      {draft.text.trim() === '' && <WriteForMe fendleId={fendle.id} />}
    </>
  )
}

function WriteForMe({ fendleId }: { fendleId: FendleId }) {
  const { isWorking, describe } = useDescribeFendle(fendleId)
  const breathing = useWorkingBreath(isWorking)
  return (
    <Animated.View style={[styles.write, breathing]}>
      <TextButton
        label={isWorking ? 'Writing a description' : 'Write one for me'}
        disabled={isWorking}
        onPress={describe}
      />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  sharing: { paddingHorizontal: layout.gutter },
  write: { marginTop: space.s2 },
})
