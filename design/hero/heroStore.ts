/** Where an element lies in the window. */
type HeroRect = { x: number; y: number; width: number; height: number }

type HeroTransform = { dx: number; dy: number; sx: number; sy: number }

/** Anything that the toolkit can measure in the window. */
type Measurable = {
  measureInWindow?(callback: (x: number, y: number, width: number, height: number) => void): void
}

const remembered = new Map<string, HeroRect>()

/** Keeps where a tapped element lies, for the element of the next screen that grows out of it. */
export function rememberHero(key: string, rect: HeroRect): void {
  remembered.set(key, rect)
}

export function hasHero(key: string): boolean {
  return remembered.has(key)
}

/** Each remembered place can be taken once. */
export function takeHero(key: string): HeroRect | null {
  const rect = remembered.get(key) ?? null
  remembered.delete(key)
  return rect
}

export function forgetHeroes(): void {
  remembered.clear()
}

/** Remembers where a view lies now; null when that can't be told. */
export async function measureHero(key: string, view: Measurable | null): Promise<HeroRect | null> {
  const rect = await measureRect(view)
  if (rect === null || !hasSize(rect)) return null
  rememberHero(key, rect)
  return rect
}

/** Null too for a view that the toolkit refuses to measure. */
export function measureRect(view: Measurable | null): Promise<HeroRect | null> {
  return new Promise((resolve) => {
    if (!view?.measureInWindow) return resolve(null)
    try {
      view.measureInWindow((x, y, width, height) => resolve({ x, y, width, height }))
    } catch {
      resolve(null)
    }
  })
}

/** What draws the element at `to` over the place `from`. */
export function heroTransform(from: HeroRect, to: HeroRect): HeroTransform | null {
  if (!hasSize(from) || !hasSize(to)) return null
  return {
    dx: from.x + from.width / 2 - (to.x + to.width / 2),
    dy: from.y + from.height / 2 - (to.y + to.height / 2),
    sx: from.width / to.width,
    sy: from.height / to.height,
  }
}

function hasSize({ width, height }: HeroRect): boolean {
  return width > 0 && height > 0
}
