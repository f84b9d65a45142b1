import { AppText, HeaderControl } from '@fendles/design'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTopPadding } from '../../base/frame/chrome/useTopPadding'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { PageTitle } from '../../base/frame/PageTitle'

type Props = { title: string; line?: string; children: ReactNode }

/** The layout of all steps after the welcome screen. */
export function SignInFrame({ title, line, children }: Props) {
  const { secondary } = useTheme().color
  const { bottom } = useSafeAreaInsets()
  const isWide = useWindowDimensions().width > 2 * SIGN_IN_MAX_WIDTH
  return (
    <KeyboardAwareScrollView
      bottomOffset={space.s6}
      keyboardShouldPersistTaps="handled"
      // Not "on-drag": browsers scroll to a field when it gets the focus, and that scrolling would take the focus away.
      keyboardDismissMode="interactive"
      contentContainerStyle={[
        styles.column,
        {
          paddingTop: useTopPadding() + (isWide ? 2 * space.s10 : space.s2),
          paddingBottom: bottom + space.s6,
        },
      ]}
    >
      <PageTitle title={title} />
      <View style={styles.bar}>
        <HeaderControl glyph={CaretLeftIcon} label="Back" onPress={() => leaveScreen('/sign-in')} />
      </View>
      <AppText type="largeTitle" role="heading">
        {title}
      </AppText>
      {line !== undefined && (
        <AppText type="callout" color={secondary} style={styles.line}>
          {line}
        </AppText>
      )}
      <View style={styles.content}>{children}</View>
    </KeyboardAwareScrollView>
  )
}

export const SIGN_IN_MAX_WIDTH = 420

const styles = StyleSheet.create({
  column: {
    width: '100%',
    maxWidth: SIGN_IN_MAX_WIDTH,
    alignSelf: 'center',
    paddingHorizontal: layout.gutter,
  },
  bar: { height: size.control, marginBottom: space.s8, alignItems: 'flex-start' },
  line: { marginTop: space.s2 },
  content: { marginTop: space.s5 },
})
