import type { MatchRange } from '@fendles/core/search/evidence'
import { AppText } from '@fendles/design'
import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { markRuns } from './markRuns'

/** Transparent, so that the highlight works with every colour theme. */
const MARK_ALPHA = 0.18

type Props = {
  text: string
  marks: readonly MatchRange[]
  type: TextStyleName
  color?: string
  numberOfLines?: number
}

export function MarkedText({ text, marks, ...look }: Props) {
  return (
    <AppText {...look}>
      <MarkedRun text={text} marks={marks} />
    </AppText>
  )
}

/** Like `MarkedText`, but for use inside another text component. */
export function MarkedRun({ text, marks }: Pick<Props, 'text' | 'marks'>) {
  const { ink, accent } = useTheme().color
  return markRuns(text, marks).map((run) => {
    if (!run.isMarked) return run.text
    return (
      <AppText
        key={run.start}
        color={ink}
        style={{ backgroundColor: withAlpha(accent, MARK_ALPHA) }}
      >
        {run.text}
      </AppText>
    )
  })
}
