import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText, SheetShell } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { LineLead } from '../notes/LineLead'
import {
  type AiAnswer,
  type AiProposal,
  aiProposalLabel,
  aiProposalMessage,
  hasTextToKeep,
} from './aiProposal'

type Props = { proposal: AiProposal; onKeep(answer: AiAnswer): void; onDismiss(): void }

export function ProposalPart({ proposal, onKeep, onDismiss }: Props) {
  const { secondary } = useTheme().color
  const { lines, takenOut } = proposal.kind === 'answer' ? proposal : NOTHING
  const isEmpty = !hasTextToKeep(proposal)
  const dismissButton = (label: string): SheetButton => ({
    label,
    variant: 'secondary',
    onPress: onDismiss,
  })
  const buttons: SheetButton[] =
    proposal.kind === 'answer' && !isEmpty
      ? [{ label: 'Keep', onPress: () => onKeep(proposal.answer) }, dismissButton('Undo')]
      : [dismissButton('Dismiss')]
  return (
    <SheetShell title={aiProposalLabel(proposal)} buttons={buttons} testID="ai-proposal">
      <Lines lines={lines} />
      {isEmpty && (
        <AppText type="body" color={secondary} role="status" style={styles.lines}>
          {aiProposalMessage(proposal)}
        </AppText>
      )}
      {takenOut.length > 0 && (
        <View style={styles.label}>
          <SectionLabel label="Taken out" />
        </View>
      )}
      <Lines lines={takenOut} areTakenOut />
    </SheetShell>
  )
}

const NOTHING = { lines: [], takenOut: [] }

type LinesProps = { lines: readonly PreviewLine[]; areTakenOut?: boolean }

function Lines({ lines, areTakenOut = false }: LinesProps) {
  const { ink, secondary } = useTheme().color
  return (
    <View style={styles.lines}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
        <View key={index} style={styles.line}>
          <LineLead line={line} type="body" />
          <AppText
            type="body"
            selectable
            color={areTakenOut ? secondary : ink}
            style={[
              styles.text,
              line.kind === 'heading' && styles.heading,
              areTakenOut && styles.takenOut,
            ]}
          >
            {line.text}
          </AppText>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  lines: { gap: space.s2, paddingHorizontal: grid.margin },
  label: { paddingTop: space.s3 },
  line: { flexDirection: 'row' },
  text: { flex: 1 },
  takenOut: { textDecorationLine: 'line-through' },
  heading: { fontFamily: families.sansSemiBold },
})
