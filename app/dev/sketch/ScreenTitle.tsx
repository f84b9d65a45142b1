import { AppText } from '@fendles/design'
import { StyleSheet } from 'react-native'
import { fonts, useTheme } from './useTheme'

type Props = { title: string; suffix?: string }

export function ScreenTitle({ title, suffix }: Props) {
  const { ink, blue } = useTheme()
  return (
    <AppText role="heading" aria-level={1} style={[styles.title, { color: ink }]}>
      {title.toUpperCase()}
      {suffix && <AppText style={[styles.suffix, { color: blue }]}>{` ${suffix}`}</AppText>}
    </AppText>
  )
}

const styles = StyleSheet.create({
  title: { flexShrink: 1, fontFamily: fonts.hand, fontSize: 24 },
  suffix: { fontFamily: fonts.hand, fontSize: 13 },
})
