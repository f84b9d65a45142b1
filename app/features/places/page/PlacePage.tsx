import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { locatePlace } from '@fendles/client/writes/things/places'
import type { PlaceSearchResult } from '@fendles/core/wire/placeSearch'
import { MapIcon, OpenLinkIcon, PhoneIcon } from '@fendles/design/glyphs/icons'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { AppText } from '@fendles/design/type/AppText'
import { useState } from 'react'
import { useMoment } from '../../../base/dates/useMoment'
import { openThing } from '../../../base/frame/navigation/openThing'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { useClient } from '../../../base/library/useClient'
import { openLink } from '../../../base/links/openLink'
import { DocumentAbsenceBlock } from '../../../parts/documents/DocumentAbsenceBlock'
import { DocumentActionRow } from '../../../parts/documents/DocumentActionRow'
import { DocumentBand } from '../../../parts/documents/DocumentBand'
import { DocumentFootnote } from '../../../parts/documents/DocumentFootnote'
import {
  DocumentEyebrow,
  DocumentMetaLine,
  DocumentTitle,
} from '../../../parts/documents/DocumentHead'
import { documentStyles } from '../../../parts/documents/documentStyles'
import { fendlePigment } from '../../../parts/fendles/fendlePigment'
import { useFendleTree } from '../../../parts/fendles/fendleReads'
import { canOpenInMaps, openPlaceInMaps } from '../../../parts/places/openInMaps'
import { PlaceSearchSheet } from '../../../parts/places/search/PlaceSearchSheet'
import { LivesInLane } from '../../../parts/things/LivesInLane'
import { ThingDocument } from '../../../parts/things/ThingDocument'
import { markThing } from '../../../parts/things/thingChanges'
import { BeenHere } from './BeenHere'
import { PlaceHero } from './PlaceHero'
import { PlaceNotes } from './PlaceNotes'
import { PlacePhoto } from './PlacePhoto'
import { PlaceTasks } from './PlaceTasks'
import { placeModel } from './placeModel'
import { placeRemovalWording } from './placeRemoval'
import { whereaboutsAt } from './whereaboutsAt'

export function PlacePage({ page }: { page: ThingOnPage }) {
  const client = useClient()
  const { data: tree } = useFendleTree()
  const [isLocating, setIsLocating] = useState(false)
  const place = placeModel(page, useMoment())
  const { thing, where } = page
  const { thingId } = thing
  const { name, subtype, point, isVisited, call, link, hours, photo } = place
  const notes = page.notes.filter(({ status }) => status !== 'archived')
  const [fendle] = page.fendles
  const colour = (fendle && fendlePigment(tree, fendle.fendleId)?.fill) ?? null
  const mapsPlace = { ...where, name }

  async function locate(hit: PlaceSearchResult): Promise<void> {
    const locating = client.write(locatePlace, { placeId: thingId, ...whereaboutsAt(hit, where) })
    if (await succeedsOrTells(locating)) setIsLocating(false)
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
    onPress: () => afterSheetDismissed(() => setIsLocating(true)),
  }
  return (
    <ThingDocument
      page={page}
      menu={{
        beforeDelete: [changeLocation],
        removal: placeRemovalWording(name, page.notes.length),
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
          action={{ label: 'Find this place', onPress: () => setIsLocating(true) }}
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
        visible={isLocating}
        title={`Where is ${name}?`}
        locating={{ placeId: thingId, onPick: (hit) => void locate(hit) }}
        onOpen={(placeId) => {
          setIsLocating(false)
          openThing({ thingId: placeId, kind: 'place' })
        }}
        onClose={() => setIsLocating(false)}
      />
    </ThingDocument>
  )
}
