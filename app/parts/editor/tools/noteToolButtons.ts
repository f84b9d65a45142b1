import {
  AttachIcon,
  FormatIcon,
  LinkIcon,
  RecordingSourceIcon,
  SparklesIcon,
  TasksKindIcon,
  UndoIcon,
} from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'
import { commandState, isOutsideText, mayLink } from './formatState'
import type { ToolButton } from './toolButton'
import type { NoteToolsState } from './useNoteTools'
import { COMMON_FORMATS } from './wordMarks'

type Options = {
  tools: NoteToolsState
  onAddFiles(): void
  onRecord(): void
  /** Undefined for unfinished notes, which aren't in the library yet. */
  onMakeTask?(): void
  onAiActions(): void
  /** Shown on the AI button while there is something new to see. */
  offerDot?: ReactNode
}

export function noteToolButtons({ tools, offerDot, ...open }: Options): ToolButton[] {
  const { onMakeTask, onAiActions } = open
  const buttons: (ToolButton | false | undefined)[] = [
    ...(tools.hasSelection
      ? selectionButtons(tools)
      : [
          { label: 'Add files', glyph: AttachIcon, onPress: open.onAddFiles },
          { label: 'Record a voice note', glyph: RecordingSourceIcon, onPress: open.onRecord },
        ]),
    tools.hasSelection &&
      onMakeTask && {
        label: 'Make a task',
        glyph: TasksKindIcon,
        startsGroup: true,
        onPress: onMakeTask,
      },
    formatButton(tools),
    {
      label: 'AI actions',
      glyph: SparklesIcon,
      badge: offerDot,
      onPress: onAiActions,
    },
  ]
  return buttons.filter((button) => !!button)
}

/** The buttons over another person's note, where only the owner can add anything other than text. */
export function sharedNoteToolButtons(tools: NoteToolsState): ToolButton[] {
  return [...(tools.hasSelection ? selectionButtons(tools) : []), formatButton(tools)]
}

/** While somebody writes in the title or a table, there is "Undo" instead, which is otherwise in the panel. */
function formatButton(tools: NoteToolsState): ToolButton {
  const { format, isPanelOpen, togglePanel, runFormat } = tools
  if (isOutsideText(format)) {
    const undo = 'history.undo'
    return { ...commandState(undo, format), glyph: UndoIcon, onPress: () => runFormat(undo) }
  }
  return {
    label: 'Format',
    glyph: FormatIcon,
    isActive: isPanelOpen,
    onPress: togglePanel,
  }
}

function selectionButtons({ format, runFormat, link }: NoteToolsState): ToolButton[] {
  return [
    ...COMMON_FORMATS.map(({ command, glyph }) => ({
      ...commandState(command, format),
      glyph,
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
