import { useRead } from '@fendles/app/base/library/useRead'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { RecordingCard } from '../recordings/RecordingCard'
import type { NoteCardKind } from './noteCardKinds'
import type { NoteCardProps } from './noteCardProps'
import { PlacesCard } from './places/PlacesCard'
import { RecipeCard } from './recipes/RecipeCard'
import { RelatedCard } from './related/RelatedCard'
import { SourceCard } from './source/SourceCard'
import { TasksCard } from './tasks/TasksCard'
import { MentionedCard } from './things/MentionedCard'
import { NamedThingCard } from './things/NamedThingCard'

type Props = Omit<NoteCardProps, 'noteContent'> & { kind: NoteCardKind }

export function NoteCard({ kind, ...props }: Props) {
  const { data: texts } = useRead(noteTextRead(props.noteId))
  const note = { ...props, noteContent: texts[0]?.content ?? '' }
  switch (kind) {
    case 'source':
      return <SourceCard {...note} />
    case 'mentioned':
      return <MentionedCard {...note} />
    case 'tasks':
      return <TasksCard {...note} />
    case 'place':
      return <PlacesCard {...note} />
    case 'recipe':
      return <RecipeCard {...note} />
    case 'related':
      return <RelatedCard noteId={note.noteId} />
    case 'recording':
      return <RecordingCard noteId={note.noteId} />
    default:
      return <NamedThingCard {...note} kind={kind} />
  }
}
