import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { AppText, Button } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type FilingRun, filingLine } from './filingRun'

type Props = { run: FilingRun; hasNotes: boolean; onFile(): void; onDismiss(): void }

export function FileNotesButton({ run, hasNotes, onFile, onDismiss }: Props) {
  const { secondary } = useTheme().color
  const isAiOff = useAiConsent() === 'off'
  const line = filingLine(run)
  if (isAiOff && run.phase === 'idle')
    return hasNotes ? (
      <View style={styles.toTheEdges}>
        <MessageLine
          kind="failure"
          text={aiOff.needs('Filing notes')}
          action={{ label: ACTION.openSettings, onPress: openAiSettings }}
        />
      </View>
    ) : null
  if (!hasNotes && line === null) return null
  return (
    <View style={styles.column}>
      {hasNotes && !isAiOff && run.phase !== 'running' && (
        <Button kind="secondary" label="File these" onPress={onFile} testID="file-these" />
      )}
      {line !== null && (
        <AppText type="footnote" color={secondary} aria-live="polite" testID="filing-line">
          {line}
        </AppText>
      )}
      {run.phase === 'done' && <TextButton label="Dismiss" inset={false} onPress={onDismiss} />}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'flex-start', gap: space.s2, paddingBottom: space.s3 },
  toTheEdges: { marginHorizontal: -layout.gutter },
})
