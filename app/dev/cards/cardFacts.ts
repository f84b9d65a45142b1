import { JSON_LIST_SQL, makeRead, type Read } from '@fendles/client/reads/makeRead'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { type ThingKind, thingKindSchema } from '@fendles/core/things/thingKinds'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { parsedJson } from '@fendles/core/values/parsedJson'

/** Data of a note that only the card designs on the developers' pages need. */
export type CardFacts = {
  noteId: NoteId
  placeLabel: string | null
  /** The state of filing the note. */
  status: string
  step: string | null
  /** The note's things as JSON, in the order in which the note names them. Parsed by `cardThings`. */
  things: string
}

export function cardFactsRead(noteIds: readonly NoteId[]): Read<CardFacts> {
  return makeRead(
    Sql`SELECT i.id AS noteId, i.place_label AS placeLabel, i.classification_status AS status,
      i.processing_step AS step, (SELECT json_group_array(json_object('kind', kind, 'name', name,
        'attributes', attributes, 'lat', lat, 'lng', lng)) FROM (
        SELECT e.* FROM item_entities ie JOIN entities e ON e.id = ie.entity_id
        WHERE ie.item_id = i.id AND ie.deleted_at IS NULL AND e.deleted_at IS NULL
        ORDER BY ie.anchor_start IS NULL, ie.anchor_start, e.name, e.id)) AS things
    FROM items i WHERE i.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}

export type CardThing = {
  kind: ThingKind
  name: string
  pictureUrl: string | null
  lat: number | null
  lng: number | null
}

type StoredThing = Omit<CardThing, 'pictureUrl'> & { attributes: string }

export function cardThings({ things }: Pick<CardFacts, 'things'>): CardThing[] {
  return (JSON.parse(things) as StoredThing[]).map(({ attributes, ...thing }) => {
    const kind = thingKindSchema.catch('other').parse(thing.kind)
    const pictureUrl = thingPictureUrl(parseThingAttributes(kind, parsedJson(attributes)))
    return { ...thing, kind, pictureUrl }
  })
}
