import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { AppText } from '@fendles/design'
import { CardRow } from '../kit/CardRow'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import type { NoteCardProps } from '../noteCardProps'
import { ThingMark } from './ThingMark'
import { ThingSheet } from './ThingSheet'
import type { ThingView } from './thingView'
import { useThingCard } from './useThingCard'

/** The people, organisations and topics that a note mentions. */
export function MentionedCard(props: NoteCardProps) {
  const { views, onAction, sheet } = useThingCard({ ...props, kind: 'mentioned' })
  const { shown, seeAll } = useCappedRows(views)
  return (
    <>
      {shown.map((view, index) => {
        const { thing, title } = view
        const look = () => onAction('look', view)
        return (
          <CardRow
            key={thing.key}
            label={spokenMention(view)}
            lead={<ThingMark thing={thing} />}
            onPress={look}
            last={index === shown.length - 1}
            testID={`mention-${thing.key}`}
          >
            <AppText type="subhead" numberOfLines={2}>
              {title}
            </AppText>
          </CardRow>
        )
      })}
      {seeAll && <SeeAllRow {...seeAll} />}
      <ThingSheet {...sheet} />
    </>
  )
}

function spokenMention({ thing: { saved }, title }: ThingView): string {
  return saved ? `${libraryKinds[saved.kind].wording.label}, ${title}` : title
}
