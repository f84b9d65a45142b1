import type { SavedThing } from '@fendles/client/reads/savedThings'
import { isGenericLinkTitle } from '@fendles/core/links/linkTitles'
import { urlHost } from '@fendles/core/links/webAddress'
import { factLine } from '@fendles/core/wording/factLine'

type WebsiteAttributes = Extract<SavedThing['attributes'], { kind: 'website' }>

/** Uses the site's name if the page is just called "Home" or "Log in". */
export function websiteName(
  { name, nameStatus }: Pick<SavedThing, 'name' | 'nameStatus'>,
  { url, siteName }: Pick<WebsiteAttributes, 'url' | 'siteName'>,
): string {
  const title = name.trim()
  const isNamedByPerson = nameStatus === 'corrected' && title !== ''
  if (isNamedByPerson || !isGenericLinkTitle(title, url)) return title
  return siteName?.trim() || urlHost(url) || title
}

/** "example.org · A field guide to fungi" */
export function websiteDetail({ url, description }: WebsiteAttributes): string | null {
  return factLine([urlHost(url), description])
}

/** Shown instead of a missing icon. */
export function siteLetter(name: string): string {
  const [first = '?'] = name.trim()
  return first.toUpperCase()
}
