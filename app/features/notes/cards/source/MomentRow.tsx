import { formatClock, spokenMoment } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { useTheme } from '@fendles/design/theme/useTheme'
import { MarkedRow } from './MarkedRow'

type Props = {
  text: string
  speaker?: string | null
  startSec: number | null
  /** The latest time in the transcript. */
  endSec: number
  onSeek: ((startSec: number) => void) | null
  menu?(): HoldMenuAction[][]
}

/** A paragraph or chapter of a transcript. */
export function MomentRow({ text, speaker = null, startSec, endSec, onSeek, menu }: Props) {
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
