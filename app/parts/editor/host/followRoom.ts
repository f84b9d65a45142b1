/** Phones would reload the editor page if it moved into a screen, so it stays in front of the screens. */
export const MOVES_INTO_ROOM = false

/** Only needed in browsers, where `followRoom.web.ts` moves the page to its place in the document. */
export function followRoom(_host: unknown, _layer: unknown): void {}
