import { ClusterMark } from '@fendles/app/parts/places/map/ClusterMark'
import { MapMark } from '@fendles/app/parts/places/map/MapMark'
import type { MapSize } from '@fendles/app/parts/places/map/mapCanvasProps'
import { PinMark } from '@fendles/app/parts/places/map/PinMark'
import { type Cluster, clusterPins, pinsNearRegion } from '@fendles/app/parts/places/pinClusters'
import { isPointInRegion, type MapRegion } from '@fendles/core/places/mapRegion'
import { useDeferredValue } from 'react'
import type { MapEntry } from './mapEntry'

export type EntryPin = {
  id: string
  lat: number
  lng: number
  colour: string | null
  entry: MapEntry
}

type Props = {
  pins: readonly EntryPin[]
  region: MapRegion
  size: MapSize
  chosenId: string | null
  onPress(cluster: Cluster<EntryPin>): void
}

/**
 * Pins that would overlap are combined into one mark with a number. The selected pin is always drawn separately, so
 * that its position can be seen.
 */
export function PinsOnMap({ pins, region, size, chosenId, onPress }: Props) {
  const near = pinsNearRegion(pins, region)
  const others = near.filter(({ id }) => id !== chosenId)
  const chosen = near.filter(({ id }) => id === chosenId)
  const clusters = [...clusterPins(others, region, size), ...clusterPins(chosen, region, size)]
  // Draw the pins in view first, and those around the visible region after that.
  const hasAll = useDeferredValue(true, false)
  const drawn = hasAll ? clusters : clusters.filter((cluster) => isPointInRegion(region, cluster))
  return drawn.map((cluster) => (
    <PinOrCluster
      key={cluster.key}
      cluster={cluster}
      isChosen={cluster.key === chosenId}
      onPress={() => onPress(cluster)}
    />
  ))
}

const LAYERS = { pin: 1, cluster: 2, chosen: 3 }

type MarkProps = { cluster: Cluster<EntryPin>; isChosen: boolean; onPress(): void }

function PinOrCluster({ cluster, isChosen, onPress }: MarkProps) {
  const { key, lat, lng, members } = cluster
  const [pin] = members
  const colours = members.map(({ colour }) => colour)
  if (members.length > 1 || !pin) {
    return (
      <MapMark
        lat={lat}
        lng={lng}
        label={`Cluster of ${members.length} items`}
        layer={LAYERS.cluster}
        imageKey={`${key}:${colours.join()}`}
        onPress={onPress}
      >
        <ClusterMark count={members.length} colours={colours} />
      </MapMark>
    )
  }
  const { entry, colour } = pin
  const subtype = entry.kind === 'place' ? entry.subtype : null
  const form = formOf(entry)
  return (
    <MapMark
      lat={lat}
      lng={lng}
      label={entry.name}
      layer={isChosen ? LAYERS.chosen : LAYERS.pin}
      imageKey={[key, isChosen, form, colour, subtype, isChosen && entry.name].join(':')}
      onPress={onPress}
    >
      <PinMark
        form={form}
        colour={colour}
        subtype={subtype}
        selected={isChosen}
        label={entry.name}
      />
    </MapMark>
  )
}

function formOf(entry: MapEntry) {
  if (entry.kind === 'note') return 'note'
  return entry.state === 'visited' ? 'visited' : 'place'
}
