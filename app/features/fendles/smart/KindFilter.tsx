import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { type ThingKind, thingKinds } from '@fendles/core/things/thingKinds'
import { KindChip } from '@fendles/design/chips/KindChip'
import { type Kind, kindPigments } from '@fendles/design/kinds'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'

type Props = { chosen: readonly ThingKind[]; onChange(kinds: ThingKind[]): void }

export function KindFilter({ chosen, onChange }: Props) {
  const flip = (kind: ThingKind) =>
    onChange(chosen.includes(kind) ? chosen.filter((other) => other !== kind) : [...chosen, kind])
  return (
    <View>
      <SectionLabel label="With any of these" />
      <View style={styles.chips}>
        {CHOICES.map((kind) => (
          <KindChip
            key={kind}
            kind={kind}
            label={libraryKinds[kind].wording.many}
            active={chosen.includes(kind)}
            onPress={() => flip(kind)}
          />
        ))}
      </View>
    </View>
  )
}

/** Organizations, topics and other things have neither a colour nor an icon, so they get no chip. */
const CHOICES = (Object.keys(thingKinds) as ThingKind[]).filter(
  (kind): kind is ThingKind & Kind => kind in kindPigments,
)

const styles = StyleSheet.create({
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
})
