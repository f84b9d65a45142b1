import type { Moment } from '@fendles/app/base/dates/useMoment'
import { savedLine } from '@fendles/app/parts/things/thingBase'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { thingUrl } from '@fendles/app/parts/things/thingUrl'
import { websiteDetail, websiteName } from '@fendles/app/parts/things/websiteWording'
import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { urlHost } from '@fendles/core/links/webAddress'
import type { AttributeMeta } from '@fendles/core/things/attributeMeta'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { factLine } from '@fendles/core/wording/factLine'

export function websiteModel(page: ThingOnPage, moment: Moment) {
  const { thing, notes } = page
  const website = parseThingAttributes('website', thing.attributes)
  const { imageUrl, imageWidth, iconUrl, unavailable = false } = website
  const picture = imageUrl?.trim()
  const icon = iconUrl?.trim() || null
  const visitedOn = dayToken(thing.stateAt, moment)
  const saved = savedLine(notes.at(-1)?.createdAt ?? thing.createdAt, moment)
  return {
    name: websiteName(thing, website),
    iconUrl: icon,
    // An icon is too small to be shown as a large picture.
    picture: picture && picture !== icon ? { url: picture, width: imageWidth ?? null } : null,
    byline: websiteDetail(website),
    isGone: unavailable,
    link: thingUrl(page),
    visited: thing.state === 'visited' ? `Visited ${visitedOn ?? ''}`.trim() : null,
    footer: factLine([saved, lastReadLine(urlHost(website.url), thing.attributeMeta, moment)]),
  }
}

/** These are read from the picture, so their `fetchedAt` doesn't say when the page was last read. */
const PICTURE_ATTRIBUTES = ['imageWidth', 'imageHeight']

/** For example "example.org · read 5 Mar". */
function lastReadLine(host: string | null, meta: AttributeMeta, moment: Moment): string | null {
  const times = Object.entries(meta)
    .filter(([name, mark]) => mark?.source === 'source_page' && !PICTURE_ATTRIBUTES.includes(name))
    .flatMap(([, mark]) =>
      mark && !Number.isNaN(Date.parse(mark.fetchedAt)) ? mark.fetchedAt : [],
    )
    .sort((a, b) => Date.parse(b) - Date.parse(a))
  const day = dayToken(times[0], moment)
  return host && day && factLine([host, `read ${day}`])
}

export function isWideEnough(pictureWidth: number, boxWidth: number): boolean {
  return pictureWidth > 0 && pictureWidth >= boxWidth
}
