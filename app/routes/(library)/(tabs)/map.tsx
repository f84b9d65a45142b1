import { MapScreen } from '../../../features/places/map/MapScreen'

export default function MapTab() {
  return <MapScreen />
}
