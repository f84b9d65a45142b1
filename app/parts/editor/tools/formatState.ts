import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'

export type FormatState = Omit<Extract<PageMessage, { type: 'format' }>, 'type'>

export const NO_FORMAT: FormatState = { active: [], disabled: [], href: null }

/** False in code blocks, the title and table cells, where the app can't add links. */
export function mayLink({ disabled }: FormatState): boolean {
  return !disabled.includes('mark.bold')
}

/** Whether the caret is in the title or a table cell, where the format panel has no effect. */
export function isOutsideText({ disabled }: FormatState): boolean {
  return disabled.includes('style.body')
}

const LABELS: Record<FormatCommand, string> = {
  'style.title': 'Title',
  'style.heading': 'Heading',
  'style.subheading': 'Subheading',
  'style.body': 'Body',
  'style.monospace': 'Code block',
  'block.quote': 'Quote',
  'mark.bold': 'Bold',
  'mark.italic': 'Italic',
  'mark.underline': 'Underline',
  'mark.strike': 'Strikethrough',
  'mark.code': 'Code',
  'highlight.yellow': 'Yellow',
  'highlight.green': 'Green',
  'highlight.pink': 'Pink',
  'highlight.blue': 'Blue',
  'list.bulleted': 'Bulleted list',
  'list.numbered': 'Numbered list',
  'list.checklist': 'Checklist',
  'list.indent': 'Indent',
  'list.outdent': 'Outdent',
  'history.undo': 'Undo',
  'history.redo': 'Redo',
}

export function commandState(command: FormatCommand, { active, disabled }: FormatState) {
  return {
    label: LABELS[command],
    isActive: active.includes(command),
    isDisabled: disabled.includes(command),
  }
}

const GROUPS: readonly { label: string; commands: readonly FormatCommand[] }[] = [
  {
    label: 'Style',
    commands: [
      'style.title',
      'style.heading',
      'style.subheading',
      'style.body',
      'style.monospace',
      'block.quote',
    ],
  },
  {
    label: 'Words',
    commands: ['mark.bold', 'mark.italic', 'mark.underline', 'mark.strike', 'mark.code'],
  },
  {
    label: 'Highlight',
    commands: ['highlight.yellow', 'highlight.green', 'highlight.pink', 'highlight.blue'],
  },
  {
    label: 'List',
    commands: ['list.bulleted', 'list.numbered', 'list.checklist', 'list.indent', 'list.outdent'],
  },
]

export function formatGroups(state: FormatState) {
  return GROUPS.map(({ label, commands }) => ({
    label,
    commands: commands
      .map((command) => ({ command, ...commandState(command, state) }))
      .filter(({ isDisabled }) => !isDisabled),
  })).filter(({ commands }) => commands.length > 0)
}
