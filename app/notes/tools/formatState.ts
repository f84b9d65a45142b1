import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'

/** The looks that the selected words have, or that the next ones get. */
export type FormatState = Omit<Extract<PageMessage, { type: 'format' }>, 'type'>

export const NO_FORMAT: FormatState = { active: [], disabled: [], href: null }

/** False in code and beside the note's words, where a link would be plain text. */
export function mayLink({ disabled }: FormatState): boolean {
  return !disabled.includes('mark.bold')
}

/** The title and the cells of tables have no looks. */
export function isBesideWords({ disabled }: FormatState): boolean {
  return disabled.includes('style.body')
}

type LabelledCommand = { command: FormatCommand; label: string }

const FORMAT_GROUPS: readonly { label: string; commands: readonly LabelledCommand[] }[] = [
  {
    label: 'Style',
    commands: [
      { command: 'style.title', label: 'Title' },
      { command: 'style.heading', label: 'Heading' },
      { command: 'style.subheading', label: 'Subheading' },
      { command: 'style.body', label: 'Body' },
      { command: 'style.monospace', label: 'Code block' },
      { command: 'block.quote', label: 'Quote' },
    ],
  },
  {
    label: 'Words',
    commands: [
      { command: 'mark.bold', label: 'Bold' },
      { command: 'mark.italic', label: 'Italic' },
      { command: 'mark.underline', label: 'Underline' },
      { command: 'mark.strike', label: 'Strikethrough' },
      { command: 'mark.code', label: 'Code' },
    ],
  },
  {
    label: 'Highlight',
    commands: [
      { command: 'highlight.yellow', label: 'Yellow' },
      { command: 'highlight.green', label: 'Green' },
      { command: 'highlight.pink', label: 'Pink' },
      { command: 'highlight.blue', label: 'Blue' },
    ],
  },
  {
    label: 'List',
    commands: [
      { command: 'list.bulleted', label: 'Bulleted list' },
      { command: 'list.numbered', label: 'Numbered list' },
      { command: 'list.checklist', label: 'Checklist' },
      { command: 'list.indent', label: 'Indent' },
      { command: 'list.outdent', label: 'Outdent' },
    ],
  },
]

/** What can be done at the caret, by group. Groups in which nothing can be done are left out. */
export function formatGroups({ active, disabled }: FormatState) {
  return FORMAT_GROUPS.map(({ label, commands }) => ({
    label,
    commands: commands
      .filter(({ command }) => !disabled.includes(command))
      .map((known) => ({ ...known, isActive: active.includes(known.command) })),
  })).filter(({ commands }) => commands.length > 0)
}
