import type { ReactNode } from 'react'
import { thingListAddress } from '../../base/frame/navigation/openThingList'
import { DocumentScreen } from '../documents/DocumentScreen'
import { type AddedRows, ThingMenu } from './ThingMenu'
import type { ThingOnPage } from './useThing'

type Props = { page: ThingOnPage; menu?: AddedRows; children: ReactNode }

/** The frame of every thing's page, with the menu that all of them share. */
export function ThingDocument({ page, menu, children }: Props) {
  const { kind, name } = page.thing
  return (
    <DocumentScreen
      title={name}
      back={thingListAddress(kind)}
      controls={<ThingMenu page={page} added={menu} />}
      testID="thing-page"
    >
      {children}
    </DocumentScreen>
  )
}
