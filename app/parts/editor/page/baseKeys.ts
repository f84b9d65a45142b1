import { defaultKeymap } from '@codemirror/commands'

/**
 * CodeMirror's own keys, except for Escape, which would only clear the selection. In notes, Escape leaves the text, and
 * the selected words can then be formatted with the buttons below.
 */
export const baseKeys = defaultKeymap.filter(({ key }) => key !== 'Escape')
