import { personStation } from '@fendles/core/fendles/personStation'
import type { PersonFace } from '@fendles/core/sharing/people'
import { AppText } from '@fendles/design'
import { onPigment, pigments } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

const FACE_SIZES = { xs: 16, sm: 20, md: 28, lg: 40 }

export type FaceSize = keyof typeof FACE_SIZES

type Props = {
  person: PersonFace
  size?: FaceSize
  /** Shows that the person is typing. */
  ringed?: boolean
}

/** An avatar. Screen readers skip it, so the text or label around it has to name the person. */
export function Face({ person, size = 'md', ringed = false }: Props) {
  const { id, name } = person
  const [initial = '?'] = name?.trim() ?? ''
  const colour = pigments[personStation(id)].fill
  const width = FACE_SIZES[size]
  const face = (
    <View
      aria-hidden
      testID="sharing-face"
      style={[styles.face, { width, height: width, backgroundColor: colour }]}
    >
      <AppText
        type="caption"
        color={onPigment.title}
        maxFontSizeMultiplier={1}
        style={{ fontSize: Math.round(width * INITIAL_SHARE), lineHeight: width }}
      >
        {initial.toLocaleUpperCase()}
      </AppText>
    </View>
  )
  return ringed ? <TypingRing color={colour}>{face}</TypingRing> : face
}

const INITIAL_SHARE = 0.46

/** Drawn outside of the avatar without changing its size. */
function TypingRing({ color, children }: { color: string; children: ReactNode }) {
  const { ground } = useTheme().color
  return (
    <View testID="sharing-face-ring">
      <View style={[styles.ring, { borderColor: color, backgroundColor: ground }]} />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  face: {
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ring: { position: 'absolute', inset: -3.5, borderWidth: 1.5, borderRadius: radius.pill },
})
