import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { documentStyles } from './documentStyles'

type Props = { label?: string; children: ReactNode; testID?: string }

export function DocumentBand({ label, children, testID }: Props) {
  return (
    <View testID={testID} style={documentStyles.band}>
      {label && <SectionLabel label={label} />}
      {children}
    </View>
  )
}
