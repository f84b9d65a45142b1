/** The server determines a place's type, if it can. */
const placeTypes = {
  cafe: { word: 'Café', group: 'food' },
  restaurant: { word: 'Restaurant', group: 'food' },
  bar: { word: 'Bar', group: 'food' },
  museum: { word: 'Museum', group: 'culture' },
  theatre: { word: 'Theatre', group: 'culture' },
  park: { word: 'Park', group: 'outdoors' },
  beach: { word: 'Beach', group: 'outdoors' },
  mountain: { word: 'Mountain', group: 'outdoors' },
  hotel: { word: 'Hotel', group: 'stays' },
  shop: { word: 'Shop', group: 'shops' },
  station: { word: 'Station', group: 'towns' },
  town: { word: 'Town', group: 'towns' },
} as const

export type PlaceType = keyof typeof placeTypes
type PlaceGroup = (typeof placeTypes)[PlaceType]['group'] | 'other'

/** In display order. */
export const PLACE_GROUP_LABELS: Record<PlaceGroup, string> = {
  food: 'Food and drink',
  culture: 'Culture',
  outdoors: 'Outdoors',
  stays: 'Places to stay',
  shops: 'Shops',
  towns: 'Towns and stations',
  other: 'Other',
}

/** Null if the place has no type, or if only newer versions of the app know its type. */
export function placeTypeOf(subtype: string | null): PlaceType | null {
  return subtype !== null && Object.hasOwn(placeTypes, subtype) ? (subtype as PlaceType) : null
}

export function placeTypeWord(subtype: string | null): string | null {
  const type = placeTypeOf(subtype)
  return type && placeTypes[type].word
}

export function placeGroupOf(subtype: string | null): PlaceGroup {
  const type = placeTypeOf(subtype)
  return type ? placeTypes[type].group : 'other'
}
