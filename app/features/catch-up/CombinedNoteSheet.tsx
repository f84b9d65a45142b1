import { mergeTextsOf, mergeTextsRead } from '@fendles/client/reads/notes/suggestions'
import { shownLines } from '@fendles/core/note-text/previewLines'
import { paths } from '@fendles/core/wire/paths'
import { AppText, SheetShell } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { useQuery } from '@tanstack/react-query'
import { StyleSheet, View } from 'react-native'
import { z } from 'zod'
import { request, WRITING_TIMEOUT_MS } from '../../base/api/request'
import { useRead } from '../../base/library/useRead'
import { useOnline } from '../../base/platform/useOnline'
import { ShownLines } from '../../parts/notes/ShownLines'
import { combinedNote, type DraftRequest, type MergeTexts, needsDraft } from './combinedNote'

type Props = {
  /** Null closes the sheet. */
  mergeId: string | null
  onMerge(): void
  onClose(): void
}

export function CombinedNoteSheet({ mergeId, onMerge, onClose }: Props) {
  return (
    <AppSheet visible={mergeId !== null} onClose={onClose} hideHandle>
      <SheetShell
        title="Combined note"
        onClose={onClose}
        buttons={[{ label: 'Merge', onPress: onMerge }]}
        testID="combined-note"
      >
        {mergeId !== null && <CombinedNote mergeId={mergeId} />}
      </SheetShell>
    </AppSheet>
  )
}

function CombinedNote({ mergeId }: { mergeId: string }) {
  const { color } = useTheme()
  const { data: texts } = useRead(mergeTextsRead(mergeId), ([row]) =>
    row ? mergeTextsOf(row) : null,
  )
  const draftRequest = useDraft(mergeId, texts)
  if (texts === null) return null
  const { title, content, line } = combinedNote(texts, draftRequest)
  return (
    <View style={styles.body}>
      <AppText type="footnote" color={color.secondary} aria-live="polite">
        {line}
      </AppText>
      <View style={[styles.note, { backgroundColor: color.well }]}>
        {title !== null && <AppText type="headline">{title}</AppText>}
        <ShownLines lines={shownLines(content)} />
      </View>
    </View>
  )
}

/** Asks the server to write one text from both notes. The text arrives through sync, as part of the suggestion. */
function useDraft(mergeId: string, texts: MergeTexts | null): DraftRequest {
  const isOnline = useOnline()
  const { isSuccess, error } = useQuery({
    // Asks again if a note has changed since the last draft.
    queryKey: ['merge-draft', mergeId, texts?.kept.changedAt, texts?.folded.changedAt],
    queryFn: () =>
      request(paths.librarian.draftMerge(mergeId), z.unknown(), {
        method: 'POST',
        timeoutMs: WRITING_TIMEOUT_MS,
      }),
    enabled: texts !== null && needsDraft(texts) && isOnline,
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
  })
  if (error) return { state: 'failed', error }
  if (!isOnline) return { state: 'offline' }
  return { state: isSuccess ? 'answered' : 'writing' }
}

const styles = StyleSheet.create({
  body: { gap: space.s3, paddingHorizontal: grid.margin },
  note: { gap: space.s2, padding: space.s4, borderRadius: radius.md },
})
