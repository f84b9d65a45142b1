// Yjs origins that say who changed a note. Changes with any other origin come from other people,
// devices or parts of the app.

/** The person, in the editor page. */
export const PAGE = Symbol('editor page')
/** The app, for the person. */
export const WRITER = Symbol('writer')
