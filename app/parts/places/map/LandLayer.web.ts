import { addToGroup } from '@fendles/core/values/addToGroup'
import { families } from '@fendles/design/type/typography'
import { type Coords, type DoneCallback, GridLayer } from 'leaflet'
import { loadWorldMap, type Outline, type Town, type WorldMap } from './worldMap.web'

type LandColours = { land: string; water: string; town: string }

const TILE = 512
const FONT_SIZE = 12
/** The minimum distance between the names of towns. */
const MARGIN = { x: 14, y: 12 }
const LETTER_WIDTH = 6.5

/** Leaflet repeats the tiles beyond the 180th meridian, so only one world needs drawing. */
export class LandLayer extends GridLayer {
  private colours: LandColours

  constructor(colours: LandColours) {
    super({ tileSize: TILE, updateWhenZooming: false })
    this.colours = colours
  }

  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    const canvas = document.createElement('canvas')
    // At least 2, because tiles are enlarged between two zoom levels.
    const sharpness = Math.max(2, devicePixelRatio)
    canvas.width = TILE * sharpness
    canvas.height = TILE * sharpness
    // Prevents thin lines between neighbouring tiles.
    canvas.style.mixBlendMode = 'plus-lighter'
    loadWorldMap().then(
      (world) => {
        const pen = canvas.getContext('2d')
        if (pen) {
          pen.scale(sharpness, sharpness)
          drawTile(pen, { world, coords, colours: this.colours })
        }
        done(undefined, canvas)
      },
      (error) => done(error, canvas),
    )
    return canvas
  }
}

type Tile = { world: WorldMap; coords: Coords; colours: LandColours }

function drawTile(pen: CanvasRenderingContext2D, { world, coords, colours }: Tile): void {
  // The width of the whole world in pixels. It doesn't depend on the size of the tiles.
  const size = 256 * 2 ** coords.z
  const corner = { x: coords.x * TILE, y: coords.y * TILE }
  pen.fillStyle = colours.water
  pen.fillRect(0, 0, TILE, TILE)
  pen.fillStyle = colours.land
  pen.beginPath()
  for (const outline of world.land) {
    if (outline.east * size < corner.x || outline.west * size > corner.x + TILE) continue
    if (outline.south * size < corner.y || outline.north * size > corner.y + TILE) continue
    traceOutline(pen, outline, { size, corner })
  }
  // Lakes are outlines inside other outlines.
  pen.fill('evenodd')

  pen.font = `${FONT_SIZE}px ${families.sansMedium}`
  pen.textBaseline = 'middle'
  pen.lineWidth = 3
  pen.lineJoin = 'round'
  pen.strokeStyle = colours.land
  pen.fillStyle = colours.town
  for (const town of townsAt(coords.z, world.towns)) {
    const y = town.y * size - corner.y
    if (y < -FONT_SIZE || y > TILE + FONT_SIZE) continue
    // Names can cross the 180th meridian, from the last tile into the first.
    for (const offset of [-size, 0, size]) {
      const x = town.x * size - corner.x + offset
      if (x > -maxWidthOf(town) && x < TILE + 4) drawTown(pen, { name: town.name, x, y })
    }
  }
}

function drawTown(pen: CanvasRenderingContext2D, { name, x, y }: Town): void {
  pen.beginPath()
  pen.arc(x, y, 2, 0, 2 * Math.PI)
  pen.fill()
  pen.strokeText(name, x + 6, y)
  pen.fillText(name, x + 6, y)
}

type View = { size: number; corner: { x: number; y: number } }

function traceOutline(
  pen: CanvasRenderingContext2D,
  { points }: Outline,
  { size, corner }: View,
): void {
  let [lastX, lastY] = [Number.NaN, Number.NaN]
  for (let index = 0; index < points.length; index += 2) {
    const x = withinReach((points[index] as number) * size - corner.x)
    const y = withinReach((points[index + 1] as number) * size - corner.y)
    // Skips points that are too close to the last one to make a visible difference.
    if (Math.abs(x - lastX) < 0.6 && Math.abs(y - lastY) < 0.6) continue
    if (index === 0) pen.moveTo(x, y)
    else pen.lineTo(x, y)
    lastX = x
    lastY = y
  }
  pen.closePath()
}

/** At high zoom levels, coordinates can exceed what a canvas supports. */
const withinReach = (pixels: number) => Math.max(-1e6, Math.min(1e6, pixels))

const shownTowns = new Map<number, Town[]>()

/**
 * If names would overlap, only the largest town is shown; `towns` is sorted by size. Towns are
 * chosen for the whole map, not for each tile, so that no name is cut off at a tile's edge.
 */
function townsAt(zoom: number, towns: readonly Town[]): Town[] {
  const cached = shownTowns.get(zoom)
  if (cached) return cached
  const size = 256 * 2 ** zoom
  const cell = { width: 160, height: FONT_SIZE + MARGIN.y }
  // Numbers, because building a text for each cell took most of the time.
  const cellAt = (column: number, row: number) => column * 2 ** 24 + row
  const townsByCell = new Map<number, Town[]>()
  const visible = towns.filter((town) => {
    const column = Math.floor((town.x * size) / cell.width)
    const row = Math.floor((town.y * size) / cell.height)
    for (let x = column - 2; x <= column + 2; x++) {
      for (let y = row - 1; y <= row + 1; y++) {
        const others = townsByCell.get(cellAt(x, y))
        if (others?.some((other) => coverEachOther(town, other, size))) return false
      }
    }
    for (const x of [town.x - 1, town.x, town.x + 1]) {
      // Towns near the 180th meridian are neighbours of those on its other side.
      if (x * size < -2 * cell.width || (x - 1) * size > 2 * cell.width) continue
      addToGroup(townsByCell, cellAt(Math.floor((x * size) / cell.width), row), { ...town, x })
    }
    return true
  })
  shownTowns.set(zoom, visible)
  return visible
}

function coverEachOther(a: Town, b: Town, size: number): boolean {
  const [left, right] = a.x < b.x ? [a, b] : [b, a]
  return (
    Math.abs(a.y - b.y) * size < FONT_SIZE + MARGIN.y &&
    (right.x - left.x) * size < widthOf(left) + MARGIN.x
  )
}

const widthOf = ({ name }: Town) => 6 + name.length * LETTER_WIDTH
/** Assumes that letters are as wide as they are high, so that no name is cut off at the edge of a tile. */
const maxWidthOf = ({ name }: Town) => 6 + (name.length + 1) * FONT_SIZE
