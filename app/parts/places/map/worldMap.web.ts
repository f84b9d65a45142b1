import { worldY } from './worldY'

/** Coordinates from 0 to 1, beginning at the north-west corner of the square world map. */
export type Outline = {
  /** Alternating x and y. */
  points: Float64Array
  west: number
  east: number
  north: number
  south: number
}
export type Town = { name: string; x: number; y: number }
export type WorldMap = { land: Outline[]; towns: Town[] }

/** Must match `buildWorldMap.ts`. */
const STEPS_PER_DEGREE = 2500

let loading: Promise<WorldMap> | null = null

/** The map is part of the build, so it is available offline. */
export function loadWorldMap(): Promise<WorldMap> {
  loading ??= readWorldMap().catch((error) => {
    loading = null
    throw error
  })
  return loading
}

async function readWorldMap(): Promise<WorldMap> {
  const [land, towns] = await Promise.all([
    readFile<number[][]>('land'),
    readFile<[string, number, number][]>('towns'),
  ])
  return {
    land: land.map(outlineOf),
    towns: towns.map(([name, lng, lat]) => ({ name, x: worldX(lng), y: worldY(lat) })),
  }
}

async function readFile<Content>(name: string): Promise<Content> {
  const response = await fetch(`/@map/${name}.json`)
  if (!response.ok) throw new Error(`Could not load the map’s ${name}: ${response.status}`)
  return response.json()
}

/** `steps` has the distance of each point from the previous one, alternating east and north. */
function outlineOf(steps: readonly number[]): Outline {
  const points = new Float64Array(steps.length)
  const outline = { points, west: 1, east: 0, north: 1, south: 0 }
  let [lng, lat] = [0, 0]
  for (let index = 0; index < steps.length; index += 2) {
    lng += steps[index] ?? 0
    lat += steps[index + 1] ?? 0
    const x = worldX(lng / STEPS_PER_DEGREE)
    const y = worldY(lat / STEPS_PER_DEGREE)
    points[index] = x
    points[index + 1] = y
    outline.west = Math.min(outline.west, x)
    outline.east = Math.max(outline.east, x)
    outline.north = Math.min(outline.north, y)
    outline.south = Math.max(outline.south, y)
  }
  return outline
}

const worldX = (lng: number) => lng / 360 + 0.5
