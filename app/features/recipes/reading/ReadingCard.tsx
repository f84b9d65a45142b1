import { useClient } from '@fendles/app/base/library/useClient'
import { ReadingFade } from '@fendles/app/parts/recipes/ReadingFade'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { useRecipeReader } from '@fendles/app/parts/recipes/useRecipeReader'
import type { NoteReading } from '@fendles/client/recipes/noteReadings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ReadingChoice } from './ReadingChoice'
import { cancelReading, readNoteAgain } from './readingActions'
import { readingState } from './readingState'

type Props = { noteId: NoteId; reading: NoteReading }

export function ReadingCard({ noteId, reading }: Props) {
  const client = useClient()
  const reader = useRecipeReader()
  const { secondary } = useTheme().color
  const [isBusy, setIsBusy] = useState(false)
  const { recipeId, name, job } = reading
  const { kind, line } = readingState(reading)

  async function run(work: Promise<unknown>): Promise<void> {
    setIsBusy(true)
    await work
    setIsBusy(false)
  }
  const readAgainButton = (
    <ActionPill
      label={RECIPE_WORDING.menu.readAgain}
      accessibilityLabel={`${RECIPE_WORDING.menu.readAgain}: ${name}`}
      busy={isBusy}
      onPress={() => run(readNoteAgain(client, { noteId, reading, reader }))}
      testID="reading-again"
    />
  )
  const cancelButton = job && (
    <ActionPill
      label="Cancel"
      accessibilityLabel={`Cancel reading ${name}`}
      busy={isBusy}
      onPress={() => run(cancelReading(client, { recipeId, jobId: job.id }))}
      testID="reading-cancel"
    />
  )

  return (
    <Card testID={`reading-${recipeId}`} extra={styles.card}>
      <AppText type="headline" role="heading" aria-level={2}>
        {name}
      </AppText>
      <ReadingFade isReading={kind === 'reading'}>
        <AppText type="callout" color={secondary} aria-live="polite">
          {line}
        </AppText>
      </ReadingFade>
      {kind === 'choose' && job ? (
        <ReadingChoice recipeId={recipeId} job={job} isBusy={isBusy} run={run}>
          {readAgainButton}
        </ReadingChoice>
      ) : (
        <View style={styles.actions}>{kind === 'reading' ? cancelButton : readAgainButton}</View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.s2 },
  actions: { flexDirection: 'row', marginTop: space.s1 },
})
