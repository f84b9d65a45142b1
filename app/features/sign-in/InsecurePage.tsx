import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PageTitle } from '../../base/frame/PageTitle'
import { SIGN_IN_MAX_WIDTH } from './SignInFrame'

/** Replaces the sign-in, so that nobody sends a password for a library that can't be opened here. */
export function InsecurePage({ problem }: { problem: string }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.column}>
      <PageTitle title="Fendles" />
      <AppText type="largeTitle" role="heading">
        Fendles can’t open here
      </AppText>
      <AppText type="body" color={secondary}>
        {problem}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  column: {
    flex: 1,
    width: '100%',
    maxWidth: SIGN_IN_MAX_WIDTH,
    alignSelf: 'center',
    justifyContent: 'center',
    paddingHorizontal: layout.gutter,
    gap: space.s2,
  },
})
