import { openLink } from '@fendles/app/base/links/openLink'
import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import { sourceTabLabel } from '@fendles/core/links/sourceLabels'
import type { NoteSource, SourceMedia as SourceMediaEntry } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { ImageSourceIcon, OpenLinkIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, size, space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { type MediaBlock, mediaPlan } from './mediaPlan'
import { SourceVideo } from './SourceVideo'
import { PICTURE_FAILED, SourceViewer } from './SourceViewer'
import type { SourcePlayer } from './useSourcePlayer'

export function SourceMedia({ source, player }: { source: NoteSource; player: SourcePlayer }) {
  const { secondary } = useTheme().color
  const plan = mediaPlan(source.media)
  const pictures = plan.flatMap((block) => (block.kind === 'picture' ? [block.picture] : []))
  const [openedIndex, setOpenedIndex] = useState<number | null>(null)
  if (plan.length === 0) return null
  const site = sourceTabLabel(source)
  return (
    <View style={styles.media}>
      {plan.map((block, index) => (
        <View key={block.key} style={styles.block}>
          <Block
            block={block}
            label={plan.length > 1 ? `Picture ${index + 1} of ${plan.length}` : 'Picture'}
            site={site}
            player={player}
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
  onOpen(picture: SourceMediaEntry): void
}

function Block({ block, label, site, player, onOpen }: BlockProps) {
  switch (block.kind) {
    case 'missing':
      return <MissingPicture elsewhere={block.link === null ? null : { link: block.link, site }} />
    case 'video':
      return <SourceVideo block={block} site={site} player={player} />
    case 'picture': {
      const { picture } = block
      return <Picture picture={picture} label={label} onPress={() => onOpen(picture)} />
    }
  }
}

type MissingProps = {
  /** The picture on its own site, where the person can still see it. */
  elsewhere: { link: string; site: string } | null
}

function MissingPicture({ elsewhere }: MissingProps) {
  const { secondary, wellDeep } = useTheme().color
  const wording = elsewhere ? `See this picture on ${elsewhere.site}` : PICTURE_FAILED
  return (
    <PlainPressable
      target="row"
      role={elsewhere ? 'link' : 'none'}
      onPress={elsewhere ? () => void openLink(elsewhere.link) : undefined}
      disabled={!elsewhere}
      style={[styles.missing, { backgroundColor: wellDeep }]}
    >
      <ImageSourceIcon color={secondary} size={icon.row} />
      <AppText type="footnote" color={secondary} style={styles.text}>
        {wording}
      </AppText>
      {elsewhere && <OpenLinkIcon color={secondary} size={icon.mark} />}
    </PlainPressable>
  )
}

type PictureProps = { picture: SourceMediaEntry; label: string; onPress(): void }

function Picture({ picture, label, onPress }: PictureProps) {
  const { wellDeep } = useTheme().color
  const { uri, ...events } = usePagePicture(picture.url)
  const aspectRatio = useAspectRatio(picture, uri)
  if (uri === null) return <MissingPicture elsewhere={null} />
  return (
    <PlainPressable target="row" aria-label={label} onPress={onPress}>
      <Image
        {...events}
        source={{ uri }}
        resizeMode="contain"
        style={[styles.picture, { aspectRatio, backgroundColor: wellDeep }]}
      />
    </PlainPressable>
  )
}

const DEFAULT_ASPECT_RATIO = 4 / 3

/** If the server didn't send the picture's size, it is measured once the picture has been loaded. */
function useAspectRatio({ width, height }: SourceMediaEntry, uri: string | null): number {
  const [measured, setMeasured] = useState<number | null>(null)
  const storedRatio = width && height ? width / height : null
  useEffect(() => {
    if (storedRatio !== null || uri === null) return
    // The `Image` in `Picture` reports failures.
    Image.getSize(
      uri,
      (wide, high) => setMeasured(wide / high),
      () => {},
    )
  }, [storedRatio, uri])
  return storedRatio ?? measured ?? DEFAULT_ASPECT_RATIO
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
  missing: {
    minHeight: size.thumb,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    padding: space.s4,
    borderRadius: radius.md,
  },
  text: { flex: 1 },
  picture: { width: '100%', borderRadius: radius.md },
})
