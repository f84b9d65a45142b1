import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { nameInList } from '@fendles/app/parts/things/list/nameInList'
import { attributesOf } from '@fendles/app/parts/things/list/thingFields'
import type { ThingInListProps } from '@fendles/app/parts/things/list/thingInList'
import { SiteMark } from '@fendles/app/parts/things/SiteMark'
import { UnavailableTag } from '@fendles/app/parts/things/UnavailableTag'
import { isPageGone } from '@fendles/client/reads/thingLists'
import { factLine } from '@fendles/core/wording/factLine'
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
import { useLargeText } from '@fendles/design/type/useLargeText'
import type { ComponentProps, ReactNode } from 'react'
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

export function ArticleRow({ thing, ...row }: ThingInListProps) {
  const site = articleSite(thing)
  return (
    <ThingRow
      {...row}
      thing={thing}
      title={nameInList(thing, 'article_paper')}
      detail={articleLine(thing)}
      leading={
        site ? <SiteMark kind="article_paper" iconUrl={null} name={site} /> : <ArticleGlyph />
      }
      tag={isPageGone(thing) && <UnavailableTag />}
    />
  )
}

function ArticleGlyph() {
  return <ArticlesKindIcon color={kindMark(useTheme(), 'article_paper')} size={icon.mark} />
}

export function WebsiteRow({ thing, ...row }: ThingInListProps) {
  const { iconUrl, unavailable } = attributesOf(thing, 'website')
  const name = nameInList(thing, 'website')
  return (
    <ThingRow
      {...row}
      thing={thing}
      title={name}
      detail={siteLine(thing)}
      leading={<SiteMark kind="website" iconUrl={iconUrl} name={name} />}
      tag={unavailable && <UnavailableTag />}
      date={addedWording(thing, row)}
    />
  )
}

export function EventRow({ thing, ...row }: ThingInListProps) {
  return (
    <ThingRow
      {...row}
      thing={thing}
      title={nameInList(thing, 'event')}
      titleColor={useTheme().color[thing.isOver ? 'secondary' : 'ink']}
      detail={eventLine(thing, row)}
      date={addedWording(thing, row)}
    />
  )
}

export function PodcastRow({ thing, ...row }: ThingInListProps) {
  return (
    <ThingRow
      {...row}
      thing={thing}
      title={nameInList(thing, 'podcast')}
      detail={podcastLine(thing)}
      picture={<Thumb kind="podcast" />}
      date={addedWording(thing, row)}
    />
  )
}

export function ProductRow({ thing, ...row }: ThingInListProps) {
  return (
    <ThingRow
      {...row}
      thing={thing}
      title={nameInList(thing, 'product')}
      detail={productLine(thing, row)}
      picture={<Thumb kind="product" url={attributesOf(thing, 'product').imageUrl} />}
    />
  )
}

type ThingRowProps = Pick<ThingInListProps, 'thing' | 'colour' | 'onPress'> &
  Pick<ComponentProps<typeof DenseRowTwoLine>, 'title' | 'titleColor' | 'leading' | 'picture'> & {
    detail: string | null
    /** When the thing was saved. */
    date?: string | null
    /** Replaces the date. */
    tag?: ReactNode
  }

function ThingRow({ thing, colour, detail, date = null, tag, ...row }: ThingRowProps) {
  // With large text, the date would take half of the title's space.
  const isDateBelow = useLargeText()
  const tagOrDate = tag || (!isDateBelow && date)
  return (
    <DenseRowTwoLine
      {...row}
      selectionId={thing.id}
      detail={isDateBelow && !tag ? factLine([date, detail]) : detail}
      trailing={
        tagOrDate || colour
          ? { kind: 'custom', node: <RowEnd tagOrDate={tagOrDate} colour={colour} /> }
          : undefined
      }
      // The date alone wouldn't say what it means.
      accessibilityLabel={
        date && !tag ? [row.title, detail, `added ${date}`].filter(Boolean).join(', ') : undefined
      }
      testID={`thing-row-${thing.id}`}
    />
  )
}

function RowEnd({ tagOrDate, colour }: { tagOrDate: ReactNode; colour: string | null }) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.end}>
      {typeof tagOrDate === 'string' ? (
        <AppText numberOfLines={1} style={[denseRowStyles.meta, { color: tertiary }]}>
          {tagOrDate}
        </AppText>
      ) : (
        tagOrDate
      )}
      {colour && <View style={[styles.square, { backgroundColor: colour }]} />}
    </View>
  )
}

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
