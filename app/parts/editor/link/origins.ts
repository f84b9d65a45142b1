// Yjs origins that say who changed a note. Changes with any other origin come from other people,
// devices or parts of the app.

/** The person, in the editor page. */
export const PAGE = Symbol('editor page')
/** The app, for the person. `discardOwnChanges` undoes these changes. */
export const WRITER = Symbol('writer')
/** The app, for the person. `discardOwnChanges` keeps these changes. */
export const KEPT_WRITER = Symbol('kept writer')
