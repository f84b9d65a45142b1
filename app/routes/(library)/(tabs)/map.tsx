import { MapScreen } from '@fendles/app/features/places/map/MapScreen'

export default function MapTab() {
  return <MapScreen />
}
