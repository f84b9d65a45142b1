// Marks who changed the document. Changes with any other origin come from other people, devices or parts of the app.

/** The person, in the editor page. */
export const PAGE = Symbol('editor page')
/** The app, writing for the person. */
export const WRITER = Symbol('writer')
/** The app, writing text that `discardOwnChanges` doesn't remove. */
export const KEPT_WRITER = Symbol('kept writer')
