import { AppText, Row } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useBreathing, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { ReactNode } from 'react'
import Animated from 'react-native-reanimated'
import type { SettingsRowProps } from './SettingsRowProps'

type JobAction =
  | { kind: 'rest'; label: string; disabled?: boolean; onPress(): void }
  | { kind: 'working'; label: string }

type Props = SettingsRowProps & {
  lead?: ReactNode
  title: string
  detail?: string
  /** Null until it is known what the person can do. */
  action: JobAction | null
}

export function SettingsJobRow({ lead, title, detail, action, last }: Props) {
  return (
    <Row
      lead={lead}
      title={title}
      fact={detail}
      trailingSlot={
        action && (action.kind === 'rest' ? <Start {...action} /> : <Working {...action} />)
      }
      wrapsSlot
      last={last}
    />
  )
}

function Start({ label, disabled, onPress }: Extract<JobAction, { kind: 'rest' }>) {
  const { accent, tertiary } = useTheme().color
  return (
    <PlainPressable target="chip" disabled={disabled} onPress={onPress}>
      <AppText type="subhead" color={disabled ? tertiary : accent}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

function Working({ label }: Extract<JobAction, { kind: 'working' }>) {
  const breathing = useBreathing(useSkeletonBreath())
  return (
    <Animated.View aria-busy style={breathing}>
      <AppText type="footnote" color={useTheme().color.secondary}>
        {label}
      </AppText>
    </Animated.View>
  )
}
