/** What a maps app needs to show a place. */
export type MapsPlace = {
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}
