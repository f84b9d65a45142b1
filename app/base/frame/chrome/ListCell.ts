/** Phones report a row's size in time, so the list's default cells work. */
export const ListCell = undefined
