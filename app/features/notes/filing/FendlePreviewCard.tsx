import { useRead } from '@fendles/app/base/library/useRead'
import { useThumbnails } from '@fendles/app/parts/files/useThumbnails'
import type { FendlePreviewNote } from '@fendles/client/reads/fendles/fendlePreview'
import { isInNote, noteFilesRead } from '@fendles/client/reads/files/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { pictureOfSource } from '../cards/source/pictureOfSource'
import { useNoteSource } from '../cards/source/useNoteSource'
import { pathAbove, type TaggedFendle } from './noteTags'
import { type FendlePreview, MAX_PREVIEW_NOTES } from './useFendlePreview'

/** How many lines of text fit on a note's tile at normal text size. */
const TILE_LINES = 4.5

type Props = { fendle: TaggedFendle; preview: FendlePreview }

export function FendlePreviewCard({ fendle, preview }: Props) {
  const { id, name, color } = fendle
  const { notes, noteCount, isError, takesLong } = preview
  const { secondary } = useTheme().color
  const line = [pathAbove(fendle), noteCount === undefined ? '' : count(noteCount, 'note')]
    .filter(Boolean)
    .join(SEPARATOR)
  return (
    <View style={styles.card} testID={`fendle-preview-${id}`}>
      <View style={styles.name}>
        {color && <View style={[styles.square, { backgroundColor: color }]} />}
        <AppText type="headline" numberOfLines={1} style={styles.text}>
          {name}
        </AppText>
      </View>
      {line !== '' && (
        <AppText type="footnote" color={secondary} numberOfLines={2}>
          {line}
        </AppText>
      )}
      {isError && (
        <AppText type="footnote" color={secondary}>
          Couldn’t load this fendle’s notes.
        </AppText>
      )}
      {notes.length > 0 && (
        <View style={styles.notes}>
          {notes.map((note) => (
            <NoteTile key={note.id} note={note} />
          ))}
        </View>
      )}
      {notes.length === 0 && takesLong && <NotesPlaceholder noteCount={noteCount} />}
    </View>
  )
}

/** Leaves room for the notes, so that less moves when they appear. */
function NotesPlaceholder({ noteCount = 3 }: { noteCount?: number }) {
  const { wellDeep } = useTheme().color
  const indexes = Array.from(
    { length: Math.min(noteCount, MAX_PREVIEW_NOTES) },
    (_, index) => index,
  )
  return (
    <View accessible role="img" aria-label="Loading the fendle’s notes" style={styles.notes}>
      {indexes.map((index) => (
        <View key={index} style={styles.note}>
          <View style={[styles.tile, { backgroundColor: wellDeep }]} />
          <AppText type="caption"> </AppText>
        </View>
      ))}
    </View>
  )
}

function NoteTile({ note }: { note: FendlePreviewNote }) {
  const { secondary, wellDeep } = useTheme().color
  const lines = Math.floor(TILE_LINES / Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER))
  const picture = useNotePicture(note.id)
  const [hasFailed, setFailed] = useState(false)
  const showsWords = picture === null || hasFailed
  return (
    <View style={styles.note} testID={`fendle-preview-note-${note.id}`}>
      <View style={[styles.tile, { backgroundColor: wellDeep }]}>
        {showsWords && (
          <AppText type="caption" color={secondary} numberOfLines={lines}>
            {markdownToPreviewText(note.content)}
          </AppText>
        )}
        {picture && !hasFailed && (
          <Image
            source={{ uri: picture }}
            style={StyleSheet.absoluteFill}
            onError={() => setFailed(true)}
          />
        )}
      </View>
      <AppText type="caption" numberOfLines={1}>
        {displayTitleOf(note)}
      </AppText>
    </View>
  )
}

const PICTURES = ['image', 'video']

/** The URL of a picture for a note. Null if there is none, undefined while loading. */
function useNotePicture(noteId: NoteId): string | null | undefined {
  const files = useRead(noteFilesRead(noteId))
  const source = useNoteSource(noteId)
  const picture = files.data.find((file) => isInNote(file) && PICTURES.includes(file.kind))
  const [thumbnail] = useThumbnails(picture ? [picture] : [])
  if (picture && thumbnail !== 'missing') return thumbnail?.data
  const isKnown = [files, source].every(({ isFetched, isError }) => isFetched || isError)
  return isKnown ? pictureOfSource(source.data) : undefined
}

const styles = StyleSheet.create({
  card: { padding: space.s4, gap: space.s1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  square: { width: 8, height: 8, borderRadius: 2.5 },
  text: { flexShrink: 1 },
  notes: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, paddingTop: space.s3 },
  // Three notes per row.
  note: { flexBasis: '30%', flexGrow: 1, maxWidth: '32%', gap: space.s1 },
  tile: { height: 88, padding: space.s2, borderRadius: radius.sm, overflow: 'hidden' },
})
