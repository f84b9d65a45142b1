import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useRead } from '@fendles/app/base/library/useRead'
import { noteReadingsOf, noteReadingsRead } from '@fendles/client/recipes/noteReadings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { ReadingCard } from './ReadingCard'

/** Shows how the recipes in a note were read and what the person still has to decide. */
export function NoteReadingsScreen({ noteId }: { noteId: NoteId }) {
  const {
    data: readings,
    isFetched,
    isError,
    refetch,
  } = useRead(noteReadingsRead(noteId), noteReadingsOf)
  const back = { pathname: '/note/[id]', params: { id: noteId } } as const
  return (
    <ScreenFrame testID="note-readings" title="Recipe readings" back={back}>
      <FrameScroll>
        {readings.map((reading) => (
          <ReadingCard key={reading.recipeId} noteId={noteId} reading={reading} />
        ))}
        {readings.length === 0 && isError && (
          <CouldNotRead glyph={RecipesKindIcon} object="its recipes" onRetry={refetch} />
        )}
        {readings.length === 0 && isFetched && (
          <EmptyState glyph={RecipesKindIcon} headline="This note has no recipes yet" />
        )}
      </FrameScroll>
    </ScreenFrame>
  )
}
