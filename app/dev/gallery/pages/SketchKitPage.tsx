import { AppText } from '@fendles/design'
import { layout } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Chip } from '../../sketch/Chip'
import { DashedRow } from '../../sketch/DashedRow'
import { FendleChipScroll } from '../../sketch/FendleChipScroll'
import { AllFilterChip, FendleFilterChip } from '../../sketch/FilterChip'
import { PaperBackground } from '../../sketch/PaperBackground'
import { ScreenTitle } from '../../sketch/ScreenTitle'
import { SectionLabel } from '../../sketch/SectionLabel'
import { SketchButton } from '../../sketch/SketchButton'
import { SketchCard } from '../../sketch/SketchCard'
import { SketchCheckbox } from '../../sketch/SketchCheckbox'
import { SketchToggle } from '../../sketch/SketchToggle'
import { fonts, useTheme } from '../../sketch/useTheme'
import type { GalleryPageProps } from '../galleryPageProps'

const CARDS = ['default', 'note', 'highlight', 'accent', 'dashed', 'dashedBlue', 'plain'] as const
const BUTTONS = ['primary', 'secondary', 'ghostDashed', 'danger'] as const
const FENDLES = ['Recipes', 'Travel', 'Work', 'Garden', 'Choir', 'Photography', 'Letters']
const ROWS = ['Ask Ben about the tent', 'Book the ferry', 'Waterproof the boots']

/** Components that look hand-drawn, for previews of screens that haven't been designed yet. */
export function SketchKitPage({ report }: GalleryPageProps) {
  return (
    <View style={styles.sheet}>
      <PaperBackground>
        <View style={styles.column}>
          <ScreenTitle title="Sketch kit" suffix="— ON PAPER" />
          <Filters />
          <SectionLabel label="CARDS" color="red" />
          {CARDS.map((variant) => (
            <SketchCard
              key={variant}
              variant={variant}
              accessibilityLabel={variant}
              onPress={variant === 'plain' ? undefined : () => report(`card: ${variant}`)}
            >
              <Words>{variant}</Words>
            </SketchCard>
          ))}
          <SectionLabel label="ROWS" color="green" />
          <Rows report={report} />
          <SectionLabel label="BUTTONS" color="amber" />
          {BUTTONS.map((variant) => (
            <SketchButton
              key={variant}
              variant={variant}
              title={variant}
              onPress={() => report(`button: ${variant}`)}
            />
          ))}
          <SketchButton title="Disabled" fullWidth={false} disabled onPress={() => {}} />
          <SectionLabel label="SWITCHES" color="textMuted" squiggle={false} />
          <Switches />
          <SectionLabel label="COLOURS" />
          <Colours />
        </View>
      </PaperBackground>
    </View>
  )
}

function Words({ children }: { children: string }) {
  return <AppText style={[styles.text, { color: useTheme().ink }]}>{children}</AppText>
}

function Filters() {
  const [active, setActive] = useState<string | null>('Letters')
  const all = <AllFilterChip selected={active === null} onPress={() => setActive(null)} />
  const fendles = FENDLES.map((name) => ({
    key: name,
    chip: (
      <FendleFilterChip
        fendleId={name}
        label={name}
        selected={active === name}
        onPress={() => setActive(name)}
      />
    ),
  }))
  return (
    <FendleChipScroll
      chips={[{ key: 'all', chip: all }, ...fendles]}
      edgeInset={layout.gutter}
      activeIndex={active === null ? 0 : FENDLES.indexOf(active) + 1}
    />
  )
}

function Rows({ report }: GalleryPageProps) {
  const [done, setDone] = useState<string[]>([])
  const toggle = (row: string) =>
    setDone(done.includes(row) ? done.filter((one) => one !== row) : [...done, row])
  return ROWS.map((row, index) => (
    <DashedRow
      key={row}
      selected={done.includes(row)}
      last={index === ROWS.length - 1}
      accessibilityLabel={row}
      onPress={() => toggle(row)}
      onLongPress={() => report(`held: ${row}`)}
    >
      <View style={styles.row}>
        <SketchCheckbox
          checked={done.includes(row)}
          rotation={index - 1}
          accessibilityLabel={row}
        />
        <Words>{row}</Words>
      </View>
    </DashedRow>
  ))
}

function Switches() {
  const [isOn, setOn] = useState(true)
  return (
    <View style={styles.row}>
      <SketchToggle value={isOn} onValueChange={setOn} accessibilityLabel="Sample switch" />
      <SketchToggle value={isOn} onValueChange={setOn} accessibilityLabel="Disabled" disabled />
      <SketchCheckbox
        checked={isOn}
        indeterminate
        size={24}
        accessibilityLabel="In part"
        onPress={() => setOn(!isOn)}
      />
      <Chip label="A plain chip" selected={isOn} onPress={() => setOn(!isOn)} />
    </View>
  )
}

function Colours() {
  const theme = useTheme()
  const colours = Object.entries(theme).flatMap(([name, value]) =>
    typeof value === 'string' ? [{ name, value }] : value.map((one) => ({ name, value: one })),
  )
  return (
    <View style={styles.colours}>
      {colours.map(({ name, value }, index) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a fixed list with repeated colours
          key={index}
          aria-label={name}
          style={[styles.colour, { backgroundColor: value, borderColor: theme.ink }]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  sheet: { marginHorizontal: -layout.gutter },
  column: { gap: 16, padding: layout.gutter },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 },
  text: { flexShrink: 1, fontFamily: fonts.sans, fontSize: 15 },
  colours: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  colour: { width: 24, height: 24, borderWidth: 1, borderRadius: 3 },
})
