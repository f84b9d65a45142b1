import { returnToPage } from '@fendles/app/base/frame/navigation/openPage'
import { openHome } from '@fendles/app/base/frame/navigation/openTab'
import { HOME, thingListAddress } from '@fendles/app/base/frame/navigation/openThingList'
import { useRead } from '@fendles/app/base/library/useRead'
import { deletedThingRead } from '@fendles/client/reads/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { thingKindSchema } from '@fendles/core/things/thingKinds'
import { EmptyState } from '@fendles/design'
import { DeleteIcon } from '@fendles/design/glyphs/icons'

export function ThingGone({ thingId }: { thingId: ThingId }) {
  const { data: things, isFetched } = useRead(deletedThingRead(thingId))
  if (!isFetched) return null
  const [thing] = things
  const kind = thingKindSchema.catch('other').parse(thing?.kind)
  const list = thingListAddress(kind)
  const action =
    list === HOME
      ? { label: 'Go to Home', onPress: openHome }
      : {
          label: `Go to ${libraryKinds[kind].wording.many}`,
          onPress: () => returnToPage(list),
        }
  return (
    <EmptyState
      glyph={DeleteIcon}
      headline={thing ? `“${thing.name}” was deleted` : 'This is no longer here'}
      line={thing?.hadNotes ? 'Its notes are kept.' : undefined}
      action={action}
    />
  )
}
