/** What another map needs to know of a place. */
export type MapsPlace = {
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}
