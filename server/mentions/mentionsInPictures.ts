import { urlHost } from '@fendles/core/links/webAddress'
import { z } from 'zod'
import type { StoredFile } from '../files/storedFiles'
import { type Mention, type MentionKind, WIFI_SITE } from './mention'

const text = z.string().trim().min(1)
const maybe = text.optional().catch(undefined)

/** What devices read in QR codes and barcodes in a picture. */
const findingSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('link'), url: text }),
  z.object({ kind: z.literal('phone'), number: text }),
  z.object({ kind: z.literal('email'), address: text }),
  z.object({ kind: z.literal('wifi'), ssid: text, password: maybe }),
  z.object({ kind: z.literal('contact'), name: maybe, phone: maybe, email: maybe }),
])

type Finding = z.infer<typeof findingSchema>
type Found = Pick<Mention, 'saidAs' | 'match'> & { kind?: MentionKind }

export function mentionsInPictures(files: readonly StoredFile[]): Mention[] {
  const pictures = files.filter(({ announced }) => announced?.kind === 'image')
  return pictures.flatMap(({ announced }, index) =>
    (announced?.findings ?? [])
      .flatMap((finding) => findingSchema.safeParse(finding).data ?? [])
      .flatMap(mentionsOf)
      .map((found) => ({ kind: 'other', ...found, at: { photo: index + 1 } })),
  )
}

function mentionsOf(finding: Finding): Found[] {
  switch (finding.kind) {
    case 'link': {
      const { url } = finding
      const host = urlHost(url)
      return host ? [{ saidAs: url, kind: 'website', match: { url, domain: host } }] : []
    }
    case 'phone':
      return [phone(finding.number)]
    case 'email':
      return [email(finding.address)]
    case 'wifi':
      return [{ saidAs: finding.ssid, match: { site: WIFI_SITE, code: finding.password } }]
    case 'contact': {
      const { name } = finding
      return [
        ...(finding.phone ? [phone(finding.phone, name)] : []),
        ...(finding.email ? [email(finding.email, name)] : []),
      ]
    }
  }
}

function phone(number: string, name?: string): Found {
  return { saidAs: number, match: { url: `tel:${number.replace(/[^\d+*#]/g, '')}`, creator: name } }
}

function email(address: string, name?: string): Found {
  return { saidAs: address, match: { url: `mailto:${address}`, creator: name } }
}
