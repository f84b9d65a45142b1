type HeroRect = { x: number; y: number; width: number; height: number }

type HeroTransform = { dx: number; dy: number; sx: number; sy: number }

type Measurable = {
  measureInWindow?(callback: (x: number, y: number, width: number, height: number) => void): void
}

const remembered = new Map<string, HeroRect>()

/** Remembers the position of a tapped element, from which an element on the next screen will grow. */
export function rememberHero(key: string, rect: HeroRect): void {
  remembered.set(key, rect)
}

export function hasHero(key: string): boolean {
  return remembered.has(key)
}

export function takeHero(key: string): HeroRect | null {
  const rect = remembered.get(key) ?? null
  remembered.delete(key)
  return rect
}

export function forgetHeroes(): void {
  remembered.clear()
}

/** Measures the view and remembers its position. Null if that fails. */
export async function measureHero(key: string, view: Measurable | null): Promise<HeroRect | null> {
  const rect = await measureRect(view)
  if (rect === null || !hasSize(rect)) return null
  rememberHero(key, rect)
  return rect
}

/** Null if the view can't be measured. */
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

/** The transform that makes an element at `to` appear at `from`. Null if either has no size. */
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
