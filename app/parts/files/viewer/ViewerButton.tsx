import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { size } from '@fendles/design/tokens'
import type { ComponentProps } from 'react'
import { StyleSheet } from 'react-native'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

export function ViewerButton(props: Omit<ComponentProps<typeof GlyphButton>, 'style'>) {
  return <GlyphButton {...props} style={styles.mark} />
}

const styles = StyleSheet.create({ mark: { width: size.control, height: VIEWER_BAR_HEIGHT } })
