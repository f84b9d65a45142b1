/** What the tiles of Home stand for. The first holds until the person chooses. */
export const homeFaces = { fendles: 'Fendles', library: 'Library' } as const

export type HomeFace = keyof typeof homeFaces

/** What the tiles of each face get. */
export type FaceProps = { now: Date; onChooseFace(face: HomeFace): void }

export function homeFaceOf(stored: string | null): HomeFace {
  return stored !== null && Object.hasOwn(homeFaces, stored) ? (stored as HomeFace) : 'fendles'
}
