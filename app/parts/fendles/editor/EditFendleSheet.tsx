import { FENDLE_GONE_PROBLEM } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { AppText, SheetShell } from '@fendles/design'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import type { ReviewSubject } from '../../librarian/change-sets/review/TidyUpReviewSheet'
import { useFendle } from '../fendleReads'
import { FendleActionRows } from './FendleActionRows'
import { FendleDescriptionField } from './FendleDescriptionField'
import { FendleFacts } from './FendleFacts'

type Props = {
  /** Null closes the sheet. */
  fendleId: FendleId | null
  onClose(): void
  onDeleted?(id: string): void
  /** Notes that may belong on the fendle were found and can be reviewed. */
  onFound(subject: ReviewSubject): void
}

export function EditFendleSheet({ fendleId, onClose, onDeleted, onFound }: Props) {
  const isOpen = fendleId !== null
  const { data, isFetched } = useFendle(fendleId)
  const fendle = useLastValueWhileClosing(isOpen, data)
  return (
    <AppSheet
      visible={isOpen}
      onClose={onClose}
      backdropAccessibilityLabel="Close the fendle editor"
    >
      <SheetShell
        variant="editor"
        title="Fendle"
        headerAction={{ label: 'Done', onPress: onClose }}
        testID="edit-fendle"
      >
        {fendle && (
          <>
            <FendleFacts key={fendle.id} fendle={fendle} />
            <FendleDescriptionField key={`${fendle.id} description`} fendle={fendle} />
            <FendleActionRows
              fendle={fendle}
              onDeleted={() => {
                onClose()
                onDeleted?.(fendle.id)
              }}
              onFound={(changeSetId) => {
                onClose()
                onFound({ changeSetId, title: `Found for ${fendle.name}` })
              }}
            />
          </>
        )}
        {!fendle && isFetched && (
          <AppText type="callout" style={styles.gone}>
            {FENDLE_GONE_PROBLEM}
          </AppText>
        )}
      </SheetShell>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  gone: { paddingHorizontal: layout.gutter, paddingVertical: space.s6 },
})
