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
  return (
    <View style={styles.media}>
      {plan.map((block, index) => (
        <View key={block.key} style={styles.block}>
          <Block
            block={block}
            label={plan.length > 1 ? `Picture ${index + 1} of ${plan.length}` : 'Picture'}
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
        <Picture
          picture={picture}
          label={label}
          onFailed={() => onFailed(picture.id)}
          onPress={() => onOpen(picture)}
        />
      )
    }
  }
}

type MissingProps = {
  /** The picture's address on its site, where the person can still see it. */
  link: string | null
  site: string
}

function MissingPicture({ link, site }: MissingProps) {
  const { secondary, wellDeep } = useTheme().color
  const wording = link === null ? 'This picture couldn’t be loaded' : `See this picture on ${site}`
  return (
    <PlainPressable
      target="row"
      role={link === null ? 'none' : 'link'}
      onPress={link === null ? undefined : () => void openLink(link)}
      disabled={link === null}
      style={[styles.missing, { backgroundColor: wellDeep }]}
    >
      <ImageSourceIcon color={secondary} size={icon.row} />
      <AppText type="footnote" color={secondary} style={styles.text}>
        {wording}
      </AppText>
      {link !== null && <OpenLinkIcon color={secondary} size={icon.mark} />}
    </PlainPressable>
  )
}

type PictureProps = { picture: SourceMediaEntry; label: string; onFailed(): void; onPress(): void }

function Picture({ picture, label, onFailed, onPress }: PictureProps) {
  const { wellDeep } = useTheme().color
  const { uri, ...events } = usePagePicture(picture.url, onFailed)
  const aspectRatio = useAspectRatio(picture)
  return (
    <PlainPressable target="row" aria-label={label} onPress={onPress}>
      <Image
        {...events}
        source={{ uri: uri ?? undefined }}
        resizeMode="contain"
        style={[styles.picture, { aspectRatio, backgroundColor: wellDeep }]}
      />
    </PlainPressable>
  )
}

const DEFAULT_ASPECT_RATIO = 4 / 3

/** If the server didn't send the picture's size, it is measured once the picture has been loaded. */
function useAspectRatio({ url, width, height }: SourceMediaEntry): number {
  const [measured, setMeasured] = useState<number | null>(null)
  const storedRatio = width && height ? width / height : null
  useEffect(() => {
    if (storedRatio !== null || !url) return
    // The `Image` in `Picture` reports failures.
    Image.getSize(
      url,
      (wide, high) => setMeasured(wide / high),
      () => {},
    )
  }, [storedRatio, url])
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
