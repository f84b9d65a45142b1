import { useMoment } from '@fendles/app/base/dates/useMoment'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { openLink } from '@fendles/app/base/links/openLink'
import { DocumentAbsenceBlock } from '@fendles/app/parts/documents/DocumentAbsenceBlock'
import { DocumentActionRow } from '@fendles/app/parts/documents/DocumentActionRow'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import {
  DocumentEyebrow,
  DocumentMetaLine,
  DocumentTitle,
} from '@fendles/app/parts/documents/DocumentHead'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { canOpenInMaps, openPlaceInMaps } from '@fendles/app/parts/places/openInMaps'
import { PlaceSearchSheet } from '@fendles/app/parts/places/search/PlaceSearchSheet'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { LivesInLane } from '@fendles/app/parts/things/LivesInLane'
import { RenameThingSheet } from '@fendles/app/parts/things/RenameThingSheet'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { markThing } from '@fendles/app/parts/things/thingChanges'
import { eventsAtPlacesRead } from '@fendles/client/reads/events/eventsAtPlaces'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { correctPlace, locatePlace } from '@fendles/client/writes/things/places'
import type { PlaceSearchResult } from '@fendles/core/wire/placeSearch'
import { AppText } from '@fendles/design'
import { MapIcon, OpenLinkIcon, PhoneIcon } from '@fendles/design/glyphs/icons'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { BeenHere } from './BeenHere'
import { PlaceHero } from './PlaceHero'
import { PlaceNotes } from './PlaceNotes'
import { PlacePhoto } from './PlacePhoto'
import { PlaceTasks } from './PlaceTasks'
import { placeModel } from './placeModel'
import { placeRemovalWording } from './placeRemoval'
import { streetOf } from './streetOf'
import { whereaboutsAt } from './whereaboutsAt'

export function PlacePage({ page }: { page: ThingOnPage }) {
  const client = useClient()
  const { data: tree } = useEveryFendle()
  const [sheet, setSheet] = useState<'where' | 'address' | null>(null)
  const close = () => setSheet(null)
  const place = placeModel(page, useMoment())
  const { thing, where } = page
  const { thingId } = thing
  const { name, subtype, point, isVisited, call, link, hours, photo } = place
  const [eventsHere] = useRead(eventsAtPlacesRead([thingId])).data
  const notes = page.notes.filter(({ status }) => status !== 'archived')
  const [fendle] = page.fendles
  const colour = (fendle && fendlePigment(tree, fendle.fendleId)?.fill) ?? null
  const mapsPlace = { ...where, name }

  async function locate(hit: PlaceSearchResult): Promise<void> {
    const before = { ...where, formattedAddress: await streetOf(where) }
    const located = await changeWithMessage({
      change: () => client.write(locatePlace, { placeId: thingId, ...whereaboutsAt(hit, before) }),
      undo: (before) => client.write(locatePlace, { placeId: thingId, ...before }),
      did: 'Location changed',
    })
    if (located) close()
  }

  async function correctAddress(typed: string): Promise<void> {
    close()
    const formattedAddress = typed.trim()
    if (formattedAddress === where.formattedAddress) return
    await succeedsOrShowsError(client.write(correctPlace, { placeId: thingId, formattedAddress }))
  }

  const actions = [
    canOpenInMaps(mapsPlace) && {
      label: 'Directions',
      glyph: MapIcon,
      onPress: () => openPlaceInMaps(mapsPlace),
      testID: 'place-directions',
    },
    call && {
      label: 'Call',
      glyph: PhoneIcon,
      onPress: () => void openLink(call),
      testID: 'place-call',
    },
    link && {
      label: 'Website',
      glyph: OpenLinkIcon,
      onPress: () => void openLink(link),
      testID: 'place-website',
    },
  ]
  const changeLocation = {
    id: 'changeLocation',
    label: 'Change location',
    onPress: () => afterSheetDismissed(() => setSheet('where')),
  }
  const changeAddress = {
    id: 'changeAddress',
    label: 'Change address',
    onPress: () => afterSheetDismissed(() => setSheet('address')),
  }
  return (
    <ThingDocument
      page={page}
      menu={{
        beforeDelete: place.isArea ? [changeAddress] : [changeLocation, changeAddress],
        removal: placeRemovalWording(name, {
          notes: page.notes.length,
          events: eventsHere?.events ?? 0,
        }),
      }}
    >
      {point && (
        <PlaceHero
          placeId={thingId}
          name={name}
          subtype={subtype}
          point={point}
          colour={colour}
          isVisited={isVisited}
        />
      )}
      <DocumentEyebrow label={place.eyebrow} />
      <DocumentTitle title={name} />
      {place.address && <DocumentMetaLine text={place.address} lines={3} />}
      <DocumentActionRow actions={actions.filter((action) => !!action)} />
      {place.isUnlocated && (
        <DocumentAbsenceBlock
          headline="Not on the map yet"
          line="Nothing you saved says where it is."
          action={{ label: 'Find this place', onPress: () => setSheet('where') }}
        />
      )}
      <BeenHere
        isVisited={isVisited}
        visitedOn={place.visitedOn}
        onToggle={() => void markThing(client, { thingId, state: isVisited ? null : 'visited' })}
      />
      <LivesInLane page={page} />
      {hours.length > 0 && (
        <DocumentBand label="Open" testID="place-hours">
          {hours.map((line) => (
            <AppText key={line} type="callout" style={documentStyles.margins}>
              {line}
            </AppText>
          ))}
        </DocumentBand>
      )}
      <PlaceTasks placeId={thingId} name={name} />
      <PlaceNotes page={page} notes={notes} />
      {photo && <PlacePhoto {...photo} name={name} />}
      {place.saved && <DocumentFootnote text={place.saved} />}
      <PlaceSearchSheet
        visible={sheet === 'where'}
        title={`Where is ${name}?`}
        locating={{ placeId: thingId, onPick: (hit) => void locate(hit) }}
        onOpen={(placeId) => {
          close()
          openThing({ thingId: placeId, kind: 'place' })
        }}
        onClose={close}
      />
      <RenameThingSheet
        visible={sheet === 'address'}
        name={where.formattedAddress ?? ''}
        wording={{ title: 'Change address', label: 'Address' }}
        onSave={(typed) => void correctAddress(typed)}
        onClose={close}
      />
    </ThingDocument>
  )
}
