import { AppText, SheetShell } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { ShownLines } from '../notes/ShownLines'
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
      <View style={styles.lines}>
        <ShownLines lines={lines} />
      </View>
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
      <View style={styles.lines}>
        <ShownLines lines={takenOut} areTakenOut />
      </View>
    </SheetShell>
  )
}

const NOTHING = { lines: [], takenOut: [] }

const styles = StyleSheet.create({
  lines: { paddingHorizontal: grid.margin },
  label: { paddingTop: space.s3 },
})
