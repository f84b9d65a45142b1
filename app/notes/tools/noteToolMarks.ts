import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import {
  AttachIcon,
  BoldIcon,
  FormatIcon,
  type Glyph,
  ItalicIcon,
  LinkIcon,
  RecordingSourceIcon,
  SparklesIcon,
  StrikethroughIcon,
  TasksKindIcon,
  UnderlineIcon,
} from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'
import { mayLink } from './formatState'
import type { ToolMark } from './toolMark'
import type { NoteToolsState } from './useNoteTools'

type Options = {
  tools: NoteToolsState
  onMakeTask(): void
  onAddFiles(): void
  onRecord(): void
  onAiActions(): void
  /** There while the AI actions have something to offer. */
  offerDot: ReactNode
}

/** The buttons over a note, in their order. A new tool is a mark here. */
export function noteToolMarks({ tools, offerDot, ...open }: Options): ToolMark[] {
  return [
    ...(tools.hasSelection
      ? [
          ...selectionMarks(tools),
          {
            label: 'Make a task',
            glyph: TasksKindIcon,
            startsGroup: true,
            onPress: open.onMakeTask,
          },
        ]
      : [
          { label: 'Add files', glyph: AttachIcon, onPress: open.onAddFiles },
          { label: 'Record', glyph: RecordingSourceIcon, onPress: open.onRecord },
        ]),
    {
      label: 'Format',
      glyph: FormatIcon,
      isActive: tools.isPanelOpen,
      onPress: tools.togglePanel,
    },
    { label: 'AI actions', glyph: SparklesIcon, badge: offerDot, onPress: open.onAiActions },
  ]
}

const SELECTION_MARKS: readonly { command: FormatCommand; label: string; glyph: Glyph }[] = [
  { command: 'mark.bold', label: 'Bold', glyph: BoldIcon },
  { command: 'mark.italic', label: 'Italic', glyph: ItalicIcon },
  { command: 'mark.underline', label: 'Underline', glyph: UnderlineIcon },
  { command: 'mark.strike', label: 'Strikethrough', glyph: StrikethroughIcon },
]

function selectionMarks({ format, runFormat, link }: NoteToolsState): ToolMark[] {
  return [
    ...SELECTION_MARKS.map(({ command, ...mark }) => ({
      ...mark,
      isActive: format.active.includes(command),
      isDisabled: format.disabled.includes(command),
      onPress: () => runFormat(command),
    })),
    {
      label: 'Link',
      glyph: LinkIcon,
      isActive: format.href !== null,
      isDisabled: !mayLink(format),
      onPress: link.ask,
    },
  ]
}
