import { type PlaceType, placeTypeOf } from '@fendles/core/places/placeTypes'
import {
  BarPlaceIcon,
  BeachPlaceIcon,
  CafePlaceIcon,
  type Glyph,
  HotelPlaceIcon,
  MountainPlaceIcon,
  MuseumPlaceIcon,
  ParkPlaceIcon,
  RestaurantPlaceIcon,
  ShopPlaceIcon,
  StationPlaceIcon,
  TheatrePlaceIcon,
  TownPlaceIcon,
} from '@fendles/design/glyphs/icons'

const glyphs: Record<PlaceType, Glyph> = {
  bar: BarPlaceIcon,
  beach: BeachPlaceIcon,
  cafe: CafePlaceIcon,
  hotel: HotelPlaceIcon,
  mountain: MountainPlaceIcon,
  museum: MuseumPlaceIcon,
  park: ParkPlaceIcon,
  restaurant: RestaurantPlaceIcon,
  shop: ShopPlaceIcon,
  station: StationPlaceIcon,
  theatre: TheatrePlaceIcon,
  town: TownPlaceIcon,
}

/** Null if the type is missing or unknown. */
export function placeGlyph(subtype: string | null): Glyph | null {
  const type = placeTypeOf(subtype)
  return type && glyphs[type]
}
