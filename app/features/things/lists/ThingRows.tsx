import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { nameInList } from '@fendles/app/parts/things/list/nameInList'
import { attributesOf } from '@fendles/app/parts/things/list/thingFields'
import type { ThingInListProps } from '@fendles/app/parts/things/list/thingInList'
import { SiteMark } from '@fendles/app/parts/things/SiteMark'
import { UnavailableTag } from '@fendles/app/parts/things/UnavailableTag'
import { isPageGone } from '@fendles/client/reads/thingLists'
import { AppText } from '@fendles/design'
import { ArticlesKindIcon } from '@fendles/design/glyphs/icons'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import type { Kind } from '@fendles/design/kinds'
import { DenseRowTwoLine } from '@fendles/design/rows/DenseRowTwoLine'
import { FENDLE_SQUARE } from '@fendles/design/rows/denseRowLayout'
import { denseRowStyles } from '@fendles/design/rows/denseRowStyles'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  addedWording,
  articleLine,
  articleSite,
  eventLine,
  podcastLine,
  productLine,
  siteLine,
} from './thingWording'

export function ArticleRow({ thing, colour, onPress }: ThingInListProps) {
  const site = articleSite(thing)
  return (
    <DenseRowTwoLine
      selectionId={thing.id}
      title={nameInList(thing, 'article_paper')}
      detail={articleLine(thing)}
      leading={
        site ? <SiteMark kind="article_paper" iconUrl={null} name={site} /> : <ArticleGlyph />
      }
      trailing={rowEnd(isPageGone(thing) && <UnavailableTag />, colour)}
      onPress={onPress}
      testID={`thing-row-${thing.id}`}
    />
  )
}

/** Stands for an article of no known site, as most papers are. */
function ArticleGlyph() {
  return <ArticlesKindIcon color={kindMark(useTheme(), 'article_paper')} size={icon.mark} />
}

export function WebsiteRow({ thing, colour, onPress, ...around }: ThingInListProps) {
  const { iconUrl, unavailable } = attributesOf(thing, 'website')
  const name = nameInList(thing, 'website')
  return (
    <DenseRowTwoLine
      selectionId={thing.id}
      title={name}
      detail={siteLine(thing)}
      leading={<SiteMark kind="website" iconUrl={iconUrl} name={name} />}
      trailing={rowEnd(unavailable ? <UnavailableTag /> : addedWording(thing, around), colour)}
      onPress={onPress}
      testID={`thing-row-${thing.id}`}
    />
  )
}

export function EventRow({ thing, colour, onPress, ...around }: ThingInListProps) {
  return (
    <DenseRowTwoLine
      selectionId={thing.id}
      title={nameInList(thing, 'event')}
      titleColor={useTheme().color[thing.isOver ? 'secondary' : 'ink']}
      detail={eventLine(thing, around)}
      trailing={rowEnd(addedWording(thing, around), colour)}
      onPress={onPress}
      testID={`thing-row-${thing.id}`}
    />
  )
}

export function PodcastRow({ thing, colour, onPress, ...around }: ThingInListProps) {
  return (
    <DenseRowTwoLine
      selectionId={thing.id}
      title={nameInList(thing, 'podcast')}
      detail={podcastLine(thing)}
      picture={<Thumb kind="podcast" />}
      trailing={rowEnd(addedWording(thing, around), colour)}
      onPress={onPress}
      testID={`thing-row-${thing.id}`}
    />
  )
}

export function ProductRow({ thing, colour, onPress, ...around }: ThingInListProps) {
  return (
    <DenseRowTwoLine
      selectionId={thing.id}
      title={nameInList(thing, 'product')}
      detail={productLine(thing, around)}
      picture={<Thumb kind="product" url={attributesOf(thing, 'product').imageUrl} />}
      trailing={rowEnd(null, colour)}
      onPress={onPress}
      testID={`thing-row-${thing.id}`}
    />
  )
}

/** What a row ends in: a tag or a few words, and the colour of its fendle. */
function rowEnd(about: ReactNode, colour: string | null) {
  if (!about && !colour) return undefined
  return { kind: 'custom', node: <RowEnd about={about} colour={colour} /> } as const
}

function RowEnd({ about, colour }: { about: ReactNode; colour: string | null }) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.end}>
      {typeof about === 'string' ? (
        <AppText numberOfLines={1} style={[denseRowStyles.meta, { color: tertiary }]}>
          {about}
        </AppText>
      ) : (
        about
      )}
      {colour && <View style={[styles.square, { backgroundColor: colour }]} />}
    </View>
  )
}

/** A small picture, or the glyph of the kind. */
function Thumb({ kind, url }: { kind: Kind; url?: string }) {
  const theme = useTheme()
  const Glyph = kindGlyphs[kind]
  return (
    <View aria-hidden style={[styles.thumb, { backgroundColor: kindTint(theme, kind) }]}>
      <PagePicture url={url} fallback={<Glyph color={kindMark(theme, kind)} size={icon.row} />} />
    </View>
  )
}

const styles = StyleSheet.create({
  end: { flexDirection: 'row', alignItems: 'center', gap: FENDLE_SQUARE.metaGap },
  square: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
  },
  thumb: {
    width: 44,
    height: 44,
    borderRadius: radius.sm,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
})
