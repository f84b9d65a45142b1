import { sourceTabLabel } from '@fendles/core/links/sourceLabels'
import type { NoteSource, SourceMedia as SourceMediaEntry } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MissingPicture } from './MissingPicture'
import { type MediaBlock, mediaPlan } from './mediaPlan'
import { SourcePicture } from './SourcePicture'
import { SourceVideo } from './SourceVideo'
import { SourceViewer } from './SourceViewer'
import type { SourcePlayer } from './useSourcePlayer'

export function SourceMedia({ source, player }: { source: NoteSource; player: SourcePlayer }) {
  const { secondary } = useTheme().color
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set())
  const markFailed = (id: string) => setFailed((ids) => new Set(ids).add(id))
  const plan = mediaPlan(source.media, failed)
  const pictures = plan.flatMap((block) => (block.kind === 'picture' ? [block.picture] : []))
  const [openedIndex, setOpenedIndex] = useState<number | null>(null)
  if (plan.length === 0) return null
  const site = sourceTabLabel(source)
  const counter = (at: number) => `${at + 1} of ${plan.length}`
  return (
    <View style={styles.media}>
      {plan.map((block, index) => (
        <View key={block.key} style={styles.block}>
          <Block
            block={block}
            label={plan.length > 1 ? `Picture ${counter(index)}` : 'Picture'}
            site={site}
            player={player}
            onFailed={markFailed}
            onOpen={(picture) => setOpenedIndex(pictures.indexOf(picture))}
          />
          {plan.length > 1 && (
            <AppText type="caption" color={secondary} tabular aria-hidden style={styles.counter}>
              {index + 1}/{plan.length}
            </AppText>
          )}
        </View>
      ))}
      {openedIndex !== null && (
        <SourceViewer
          pictures={pictures}
          first={openedIndex}
          onClose={() => setOpenedIndex(null)}
        />
      )}
    </View>
  )
}

type BlockProps = {
  block: MediaBlock
  label: string
  site: string
  player: SourcePlayer
  onFailed(id: string): void
  onOpen(picture: SourceMediaEntry): void
}

function Block({ block, label, site, player, onFailed, onOpen }: BlockProps) {
  switch (block.kind) {
    case 'missing':
      return <MissingPicture link={block.link} site={site} />
    case 'video':
      return <SourceVideo block={block} site={site} player={player} onPosterFailed={onFailed} />
    case 'picture': {
      const { picture } = block
      return (
        <SourcePicture
          picture={picture}
          label={label}
          onFailed={() => onFailed(picture.id)}
          onPress={() => onOpen(picture)}
        />
      )
    }
  }
}

const styles = StyleSheet.create({
  media: {
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    // Without this space, the edge of the first picture would be visible below the header of a closed card.
    paddingTop: space.s2,
    paddingBottom: space.s3,
  },
  block: { gap: space.s1 },
  counter: { alignSelf: 'flex-end' },
})
