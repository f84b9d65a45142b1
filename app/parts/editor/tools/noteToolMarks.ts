import {
  AttachIcon,
  FormatIcon,
  LinkIcon,
  RecordingSourceIcon,
  SparklesIcon,
  TasksKindIcon,
} from '@fendles/design/glyphs/icons'
import type { ReactNode } from 'react'
import { commandFace, isBesideText, mayLink } from './formatState'
import type { ToolMark } from './toolMark'
import type { NoteToolsState } from './useNoteTools'
import { WORD_MARKS } from './wordMarks'

type Options = {
  tools: NoteToolsState
  onAddFiles(): void
  onRecord(): void
  /** Undefined for unfinished notes, which aren't in the library yet. */
  onMakeTask?(): void
  onAiActions(): void
  /** Shown if the AI actions have suggestions. */
  offerDot?: ReactNode
}

/** The toolbar's buttons over a note, in order. Add new tools here. */
export function noteToolMarks({ tools, offerDot, ...open }: Options): ToolMark[] {
  const { onMakeTask, onAiActions } = open
  const marks: (ToolMark | false | undefined)[] = [
    ...(tools.hasSelection
      ? selectionMarks(tools)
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
    formatMark(tools),
    {
      label: 'AI actions',
      glyph: SparklesIcon,
      badge: offerDot,
      onPress: onAiActions,
    },
  ]
  return marks.filter((mark) => !!mark)
}

/** The buttons over another person's note, where only the owner can add anything other than text. */
export function sharedNoteToolMarks(tools: NoteToolsState): ToolMark[] {
  return [...(tools.hasSelection ? selectionMarks(tools) : []), formatMark(tools)]
}

function formatMark({ format, isPanelOpen, togglePanel }: NoteToolsState): ToolMark {
  return {
    label: 'Format',
    glyph: FormatIcon,
    isActive: isPanelOpen,
    isDisabled: isBesideText(format),
    onPress: togglePanel,
  }
}

function selectionMarks({ format, runFormat, link }: NoteToolsState): ToolMark[] {
  return [
    ...WORD_MARKS.map(({ command, glyph }) => ({
      ...commandFace(command, format),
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
