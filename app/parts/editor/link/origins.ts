// Who made a change of the document. Every other origin is somebody else.

/** The person, typing in the editor page. */
export const PAGE = Symbol('editor page')
/** The app, writing for the person. */
export const WRITER = Symbol('writer')
/** The same, but "Discard" leaves it. */
export const KEPT_WRITER = Symbol('kept writer')
