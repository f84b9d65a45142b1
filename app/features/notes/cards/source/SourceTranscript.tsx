import { markdownQuote } from '@fendles/app/parts/notes/addedText'
import type { SourceTranscript as Transcript } from '@fendles/core/wire/noteSource'
import { formatClock, spokenMoment } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { LongRows } from '@fendles/design/lists/LongRows'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SeeAllRow } from '../kit/SeeAllRow'
import { MarkedRow } from './MarkedRow'
import { linkableMoment } from './sourcePlayback'
import {
  chapterList,
  INITIAL_TRANSCRIPT_CHOICES,
  type TranscriptBlock,
  transcriptView,
} from './transcriptView'

type Props = {
  transcript: Transcript
  url: string
  onSeek: ((startSec: number) => void) | null
  onAdd(markdown: string): void
}

export function SourceTranscript({ transcript, url, onSeek, onAdd }: Props) {
  const { secondary } = useTheme().color
  const [choices, setChoices] = useState(INITIAL_TRANSCRIPT_CHOICES)
  const view = transcriptView(transcript, choices)
  const { isTranslated, openChapters } = choices
  // A language model wrote these words down while watching the video. Nobody has checked its times, so they can't be
  // tapped, and its chapters aren't listed.
  const isAutomated = transcript.from === 'video_model'
  const seek = isAutomated ? null : onSeek
  const chapters = isAutomated ? [] : chapterList(transcript)
  const moments = [...transcript.chapters, ...transcript.paragraphs]
  const endSec = Math.max(0, ...moments.map(({ startSec }) => startSec ?? 0))

  function quote(text: string, startSec: number | null): HoldMenuAction[] {
    const moment = seek && linkableMoment(url, startSec)
    const add = () => onAdd(markdownQuote(text, moment))
    return [{ label: 'Add to note', glyph: CapturePlusIcon, onPress: add }]
  }

  function row(block: TranscriptBlock) {
    switch (block.kind) {
      case 'heading':
        return <SectionLabel key={block.key} label={block.chapter.title} allowWrap />
      case 'closedChapter': {
        const { index, title } = block.chapter
        const open = () =>
          setChoices({ ...choices, openChapters: new Set(openChapters).add(index) })
        return <SeeAllRow key={block.key} label={title} onPress={open} />
      }
      case 'paragraph': {
        const { key, text, speaker, startSec } = block
        return (
          <MomentRow
            key={key}
            text={text}
            speaker={speaker}
            startSec={startSec}
            endSec={endSec}
            onSeek={seek}
            menu={() => [quote(text, startSec)]}
          />
        )
      }
    }
  }

  return (
    <>
      {chapters.length > 0 && <SectionLabel label="Chapters" />}
      {chapters.map(({ index, title, startSec }) => (
        <MomentRow key={index} text={title} startSec={startSec} endSec={endSec} onSeek={seek} />
      ))}
      {view && (
        <>
          <SectionLabel label="Transcript" />
          {isAutomated && (
            <AppText type="footnote" color={secondary} style={styles.line}>
              Automated video reading. These words have not been checked against the video.
            </AppText>
          )}
          {view.languageSwitch !== null && (
            <View style={styles.language}>
              <ActionPill
                label={view.languageSwitch}
                onPress={() => setChoices({ ...choices, isTranslated: !isTranslated })}
              />
            </View>
          )}
          <LongRows key={String(isTranslated)} rows={view.blocks} renderRow={row} />
          {view.isFolded && (
            <SeeAllRow
              label="Show the full transcript"
              onPress={() => setChoices({ ...choices, showsAll: true })}
            />
          )}
          {view.stopsLine !== null && !isAutomated && (
            <AppText type="footnote" color={secondary} style={styles.line}>
              {view.stopsLine}
            </AppText>
          )}
        </>
      )}
    </>
  )
}

type MomentProps = {
  text: string
  speaker?: string | null
  startSec: number | null
  /** The latest time in the transcript. */
  endSec: number
  onSeek: ((startSec: number) => void) | null
  menu?(): HoldMenuAction[][]
}

/** A paragraph or chapter of a transcript. */
function MomentRow({ text, speaker = null, startSec, endSec, onSeek, menu }: MomentProps) {
  const { accent, secondary } = useTheme().color
  const canSeek = startSec !== null && onSeek !== null
  return (
    <MarkedRow
      mark={startSec === null ? '' : formatClock(startSec)}
      widestMark={formatClock(endSec)}
      markColor={canSeek ? accent : secondary}
      label={startSec === null ? text : `${text}, ${spokenMoment(startSec)}`}
      menu={menu}
      onPress={canSeek ? () => onSeek(startSec) : undefined}
      last
    >
      {speaker !== null && (
        <AppText type="callout" color={secondary}>
          {speaker}
        </AppText>
      )}
      <AppText type="callout">{text}</AppText>
    </MarkedRow>
  )
}

const styles = StyleSheet.create({
  line: { paddingHorizontal: layout.cardPadding, paddingVertical: space.s2 },
  language: {
    alignItems: 'flex-start',
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s2,
  },
})
