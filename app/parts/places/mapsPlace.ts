/** The data that other map apps need. */
export type MapsPlace = {
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}
