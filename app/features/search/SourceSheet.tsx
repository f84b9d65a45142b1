import type { MatchRange } from '@fendles/core/search/evidence'
import { ACTION } from '@fendles/core/wording/action'
import { AppText, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { grid } from '@fendles/design/grid'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openFile } from '../../base/frame/navigation/openFile'
import { openNote } from '../../base/frame/navigation/openNote'
import { MarkedText } from './MarkedText'
import { sourceFailure } from './sourceFailure'
import { type FoundSource, type Passage, useSourcePassage } from './useSourcePassage'

type Props = { source: FoundSource | null; onClose(): void }

/** Shows a match in a saved page or file, with the text around it. */
export function SourceSheet({ source, onClose }: Props) {
  const shown = useLastValueWhileClosing(source !== null, source)
  return (
    <AppSheet visible={source !== null} onClose={onClose} hideHandle>
      {shown && <SourceReader key={JSON.stringify(shown)} source={shown} onClose={onClose} />}
    </AppSheet>
  )
}

function SourceReader({ source, onClose }: { source: FoundSource; onClose(): void }) {
  const { secondary } = useTheme().color
  const { passage, error, isReading, readMore, refetch } = useSourcePassage(source)
  const failure = error && sourceFailure(error, { hasText: passage !== undefined })
  const takesLong = useReadWait(isReading && !passage)
  const { noteId, file } = source
  const leaveFor = (open: () => void) => () => {
    onClose()
    afterSheetDismissed(open)
  }
  const openItsFile = file && {
    label: file.name === null ? 'Open the picture' : 'Open the file',
    onPress: leaveFor(() => openFile({ id: file.id, noteId }, file.page)),
  }
  const openItsNote = {
    label: 'Open the note',
    variant: file ? ('secondary' as const) : undefined,
    onPress: leaveFor(() => openNote(noteId)),
  }
  return (
    <SheetShell
      title={file?.name ?? passage?.title ?? source.label}
      onClose={onClose}
      buttons={openItsFile ? [openItsFile, openItsNote] : [openItsNote]}
      testID="source-sheet"
    >
      <View style={styles.body}>
        {file?.page && <AppText type="footnote" color={secondary}>{`Page ${file.page}`}</AppText>}
        {passage && <PassageText passage={passage} onMore={readMore} isBusy={isReading} />}
        {failure && (
          <View style={styles.failure}>
            <AppText type="headline" role="alert">
              {failure.title}
            </AppText>
            {failure.detail && <AppText type="callout">{failure.detail}</AppText>}
            {failure.canRetry && (
              <TextButton label={ACTION.tryAgain} inset={false} onPress={refetch} />
            )}
          </View>
        )}
        {takesLong && <Reading />}
      </View>
    </SheetShell>
  )
}

type PassageProps = { passage: Passage; isBusy: boolean; onMore(side: 'before' | 'after'): void }

function PassageText({ passage, isBusy, onMore }: PassageProps) {
  const { blocks, range, hasBefore, hasAfter } = passage
  return (
    <>
      {hasBefore && (
        <TextButton
          label="Earlier"
          inset={false}
          disabled={isBusy}
          onPress={() => onMore('before')}
        />
      )}
      {blocks.map((block) => (
        <MarkedText
          key={block.id}
          type={block.kind === 'heading' ? 'headline' : 'body'}
          text={block.text}
          marks={within(block, range)}
        />
      ))}
      {hasAfter && (
        <TextButton label="More" inset={false} disabled={isBusy} onPress={() => onMore('after')} />
      )}
    </>
  )
}

/** The part of the match that is inside this block. */
function within({ text, start }: Passage['blocks'][number], range: MatchRange): MatchRange[] {
  const clamp = (offset: number) => Math.min(Math.max(offset - start, 0), text.length)
  const marked = { start: clamp(range.start), end: clamp(range.end) }
  return marked.end > marked.start ? [marked] : []
}

function Reading() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={4} />
}

const styles = StyleSheet.create({
  body: { gap: space.s3, paddingHorizontal: grid.margin, paddingTop: space.s2 },
  failure: { gap: space.s2 },
})
