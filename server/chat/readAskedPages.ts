import { addressesInText } from '@fendles/core/links/addressesInText'
import type { ServerContext } from '../context'
import type { ReadPage } from '../links/linkReading'
import type { Turn } from './turns'

const MAX_PAGES = 3

type AskedPages = { read: ReadPage[]; failed: string[] }

/** Only opens links in the question itself, not links in notes or on other pages. */
export async function readAskedPages(
  { links }: Pick<ServerContext, 'links'>,
  { rows, question, tell, stopped }: Turn,
): Promise<AskedPages> {
  const addresses = [...new Set(addressesInText(question.content))].slice(0, MAX_PAGES)
  const pages: AskedPages = { read: [], failed: [] }
  for (const address of addresses) {
    const reading = await links.readLink({ account: rows.account, address }, stopped)
    if (reading.ok) pages.read.push(reading.page)
    else pages.failed.push(address)
  }
  const sources = pages.read.map(({ url, title }) => ({ url, title: title ?? '' }))
  if (sources.length > 0) tell({ type: 'web_sources', sources })
  return pages
}
