import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText, SheetShell } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { LineLead } from '../notes/LineLead'
import { type AiAnswer, type AiProposal, aiProposalLabel, aiProposalMessage } from './aiProposal'

type Props = { proposal: AiProposal; onKeep(answer: AiAnswer): void; onDismiss(): void }

/** What a writing tool came to, for the person to keep or not. */
export function ProposalPart({ proposal, onKeep, onDismiss }: Props) {
  const { secondary } = useTheme().color
  const lines = proposal.kind === 'answer' ? proposal.lines : []
  const dismiss = (label: string): SheetButton => ({
    label,
    variant: 'secondary',
    onPress: onDismiss,
  })
  const buttons: SheetButton[] =
    proposal.kind === 'answer' && lines.length > 0
      ? [{ label: 'Keep', onPress: () => onKeep(proposal.answer) }, dismiss('Undo')]
      : [dismiss('Dismiss')]
  return (
    <SheetShell title={aiProposalLabel(proposal)} buttons={buttons} testID="ai-proposal">
      <View style={styles.words}>
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
          <Line key={index} line={line} />
        ))}
        {lines.length === 0 && (
          <AppText type="body" color={secondary} role="status">
            {aiProposalMessage(proposal)}
          </AppText>
        )}
      </View>
    </SheetShell>
  )
}

function Line({ line }: { line: PreviewLine }) {
  return (
    <View style={styles.line}>
      <LineLead line={line} type="body" />
      <AppText
        type="body"
        selectable
        style={[styles.text, line.kind === 'heading' && styles.heading]}
      >
        {line.text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  words: { gap: space.s2, paddingHorizontal: grid.margin },
  line: { flexDirection: 'row' },
  text: { flex: 1 },
  heading: { fontFamily: families.sansSemiBold },
})
