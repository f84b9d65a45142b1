import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'

/** At the end of a row that leads to a connection in trouble. */
export function NeedsAttention() {
  return (
    <AppText type="footnote" color={useTheme().color.danger}>
      Needs attention
    </AppText>
  )
}
