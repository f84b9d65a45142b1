import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** Shown if a search in the filter sheet found nothing. */
export function NoMatch({ label, query }: { label: string; query: string }) {
  const { secondary } = useTheme().color
  return (
    <AppText type="callout" color={secondary} style={styles.line}>
      {`No ${label.toLowerCase()} called “${query.trim()}”`}
    </AppText>
  )
}

const styles = StyleSheet.create({
  line: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
