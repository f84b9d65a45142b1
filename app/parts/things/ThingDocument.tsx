import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { EditIcon } from '@fendles/design/glyphs/icons'
import type { ComponentProps, ReactNode } from 'react'
import { openNewNote } from '../../base/frame/navigation/openNewNote'
import { thingListAddress } from '../../base/frame/navigation/openThingList'
import { DocumentActionRow } from '../documents/DocumentActionRow'
import { DocumentScreen } from '../documents/DocumentScreen'
import { ThingMenu, type ThingMenuChanges } from './ThingMenu'

type Props = Pick<
  ComponentProps<typeof DocumentScreen>,
  'scroll' | 'reachesTop' | 'over' | 'isOpening'
> & {
  page: ThingOnPage
  menu?: ThingMenuChanges
  /** Replaces what "Add a note" does. */
  onAddNote?(): void
  children: ReactNode
}

/** The frame of the pages of all things except tasks. */
export function ThingDocument({ page, menu, onAddNote, children, ...frame }: Props) {
  const { thingId, kind, name } = page.thing
  return (
    <DocumentScreen
      {...frame}
      title={name}
      back={thingListAddress(kind)}
      controls={<ThingMenu page={page} added={menu} />}
      testID="thing-page"
    >
      {children}
      <DocumentActionRow
        actions={[
          {
            label: 'Add a note',
            glyph: EditIcon,
            onPress: onAddNote ?? (() => openNewNote({ thingId })),
            testID: 'thing-add-note',
          },
        ]}
      />
    </DocumentScreen>
  )
}
