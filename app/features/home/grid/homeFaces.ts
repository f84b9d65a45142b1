/** What the tiles can show. The first one is the default. */
export const homeFaces = { fendles: 'Fendles', library: 'Library' } as const

export type HomeFace = keyof typeof homeFaces

/** The props of both kinds of tiles. */
export type FaceProps = { now: Date; onChooseFace(face: HomeFace): void }

export function homeFaceOf(stored: string | null): HomeFace {
  return stored !== null && Object.hasOwn(homeFaces, stored) ? (stored as HomeFace) : 'fendles'
}
