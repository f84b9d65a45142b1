/** The rows of fendle pickers, at the normal text size. */
export const PICKER_ROW_HEIGHT = 40

export const TREE_CARET_SLOT = 24
export const TREE_CARET_SIZE = 12
export const TREE_INDENT_PER_DEPTH = 16

/** The square in a fendle's colour, before its name. */
export const TREE_SQUARE_SIZE = 8
export const TREE_SQUARE_RADIUS = 2
export const TREE_SQUARE_NAME_GAP = 10

/** The highlight behind a selected row. */
export const SELECTED_ROW_INSET = 11
export const SELECTED_ROW_RADIUS = 4
