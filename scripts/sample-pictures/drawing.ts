/** Returns the shapes of a picture as SVG. The size of each picture is in `drawSamplePictures.ts`. */
export type Drawing = (chance: Chance) => string

/** A random number between `from` and `to`. Each run of the script gets the same numbers. */
export type Chance = (from: number, to: number) => number

export function seededChance(): Chance {
  let state = 7
  return (from, to) => {
    state = (state * 48_271) % 2_147_483_647
    return from + (state / 2_147_483_647) * (to - from)
  }
}

export function many(count: number, draw: (index: number) => string): string {
  return Array.from({ length: count }, (_, index) => draw(index)).join('')
}

export function pick<Value>(chance: Chance, values: readonly Value[]): Value {
  const value = values[Math.floor(chance(0, values.length))]
  if (value === undefined) throw new Error('There is nothing to pick from.')
  return value
}

/** From top to bottom, unless `direction` says otherwise. */
export function gradient(id: string, colours: string[], direction = 'x2="0" y2="1"'): string {
  const stops = colours.map(
    (colour, index) => `<stop offset="${index / (colours.length - 1)}" stop-color="${colour}"/>`,
  )
  return `<linearGradient id="${id}" ${direction}>${stops.join('')}</linearGradient>`
}

export function glow(id: string, inner: string, outer: string): string {
  return `<radialGradient id="${id}"><stop stop-color="${inner}"/>
    <stop offset="1" stop-color="${outer}"/></radialGradient>`
}

/** The outline of hills across the whole width, filled down to the bottom. */
export function ridge(chance: Chance, { y, height, step = 60 }: Record<string, number>): string {
  const base = y ?? 0
  const rise = height ?? 0
  let x = -step
  let path = `M${x},${base}`
  while (x < 1020) {
    const next = x + step
    path += ` Q${x + step / 2},${base - chance(0, rise)} ${next},${base - chance(0, rise / 2)}`
    x = next
  }
  return `${path} V720 H-60Z`
}

/** A filter that makes lines look drawn by hand. Every picture can use it, as `url(#hand)`. */
export const HAND = `<filter id="hand"><feTurbulence baseFrequency=".018" numOctaves="2" seed="4"/>
  <feDisplacementMap in="SourceGraphic" scale="9"/></filter>`

export const SOFT = '<filter id="soft"><feGaussianBlur stdDeviation="14"/></filter>'

export const SHADOW = `<filter id="shadow" x="-30%" y="-30%" width="160%" height="170%">
  <feDropShadow dy="12" stdDeviation="14" flood-opacity=".35"/></filter>`
