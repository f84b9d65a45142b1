import { AppText, Button } from '@fendles/design'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { pigments } from '@fendles/design/pigments'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { SkeletonBar, SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, size, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Section } from '../Section'

const twoLineRows = {
  height: 60,
  gap: space.s3,
  paddingHorizontal: layout.gutter,
  leadSize: size.rowLead,
  titleFontSize: 15,
  factFontSize: 13,
}

export function LoadingPage() {
  const breath = useSkeletonBreath()
  return (
    <>
      <Section title="Dense rows" fullWidth>
        <SkeletonRows breath={breath} rows={4} />
      </Section>
      <Section title="A screen’s own rows" fullWidth>
        <SkeletonRows
          breath={breath}
          rows={3}
          geometry={twoLineRows}
          titleWidths={['60%', '45%']}
          testID="own-rows"
        />
      </Section>
      <Section title="Shapes">
        <SkeletonShape breath={breath} width={size.thumb} height={size.thumb} radius={12} />
        {[26, 17, 15, 13, 11].map((fontSize) => (
          <SkeletonBar key={fontSize} breath={breath} width="50%" fontSize={fontSize} />
        ))}
      </Section>
      <Section title="Content that fades in">
        <FadeInSample />
      </Section>
      <Section title="“Loading” only for slow reads">
        <ReadWaitSample />
      </Section>
    </>
  )
}

function FadeInSample() {
  const [round, setRound] = useState(0)
  return (
    <>
      <View style={styles.row}>
        {[0, 1, 2].map((index) => (
          <FadeInOnce
            key={`${round}-${index}`}
            durationMs={600}
            delayMs={index * 200}
            fromTranslateY={12}
            fromScale={0.5}
          >
            <View style={styles.arriving} />
          </FadeInOnce>
        ))}
      </View>
      <View style={styles.row}>
        <Button kind="secondary" label="Again" onPress={() => setRound(round + 1)} />
      </View>
    </>
  )
}

function ReadWaitSample() {
  const { color } = useTheme()
  const [reading, setReading] = useState(false)
  const isSlow = useReadWait(reading)
  const read = (milliseconds: number) => {
    setReading(true)
    setTimeout(() => setReading(false), milliseconds)
  }
  return (
    <View style={styles.row}>
      <Button kind="secondary" label="Quick read" onPress={() => read(80)} />
      <Button kind="secondary" label="Slow read" onPress={() => read(1500)} />
      <AppText type="footnote" color={color.secondary} testID="read-wait">
        {isSlow ? 'Loading' : 'Ready'}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s3 },
  arriving: {
    width: size.thumb,
    height: size.thumb,
    borderRadius: radius.lg,
    backgroundColor: pigments.azure.fill,
  },
})
