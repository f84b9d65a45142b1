import { isOnSite } from './isOnSite'

// Tracking tags are query parameters that aren't needed to open a page. `STORED_RULE_LISTS` must
// never change: the addresses in existing libraries were cleaned with it, and cleaning the same
// address again must give the same result. Add new tags to `CURRENT_NAMES` or `CURRENT_PREFIXES`.

type Site = { hosts: readonly string[]; params: readonly string[] }

export const STORED_RULE_LISTS = {
  everywhere: new Set([
    'fbclid',
    'gclid',
    'gbraid',
    'wbraid',
    'dclid',
    'msclkid',
    'twclid',
    'ttclid',
    'li_fat_id',
    'mc_cid',
    'mc_eid',
    'igsh',
    'igshid',
    'ref_src',
    'ref_url',
    'share_id',
    'sharer_language',
    'share_item_id',
    'share_app_id',
    'share_link_id',
    'u_code',
    'preview_pb',
    'is_from_webapp',
    'sender_device',
    'sender_web_id',
    'is_copy_url',
    '_r',
    '_t',
    '_d',
    'mibextid',
    'rdid',
    'g_st',
  ]),
  prefixes: ['utm_', 'pd_rd_', 'pf_rd_'],
  perSite: [
    {
      hosts: ['youtube.com', 'youtu.be', 'music.youtube.com'],
      params: ['si', 'feature', 'pp'],
    },
    {
      hosts: ['open.spotify.com', 'spotify.link'],
      params: ['si', 'context', 'nd', 'dlsi'],
    },
    {
      hosts: ['x.com', 'twitter.com'],
      params: ['s', 't'],
    },
    {
      hosts: ['tiktok.com', 'vm.tiktok.com', 'vt.tiktok.com'],
      params: ['source', 'refer', 'referer_url', 'referer_video_id', 'enter_from', 'enter_method'],
    },
    {
      hosts: ['instagram.com'],
      params: ['utm_source', 'hl'],
    },
    {
      hosts: ['facebook.com', 'fb.watch'],
      params: ['rdid', 'sfnsn', 'extid'],
    },
    {
      hosts: ['reddit.com', 'redd.it'],
      params: ['share_id', 'utm_name', 'context'],
    },
    {
      hosts: ['linkedin.com'],
      params: ['trk', 'trackingid', 'lipi', 'rcm'],
    },
    {
      hosts: [
        'amazon.com',
        'amazon.co.uk',
        'amazon.ca',
        'amazon.de',
        'amazon.fr',
        'amazon.in',
        'amazon.com.au',
        'amazon.es',
        'amazon.it',
        'amazon.co.jp',
      ],
      params: [
        'crid',
        'keywords',
        'qid',
        'sprefix',
        'sr',
        'ref',
        'ref_',
        'content-id',
        '_encoding',
        'dib',
        'dib_tag',
      ],
    },
    {
      hosts: ['pinterest.com', 'pin.it'],
      params: ['invite_code', 'sender'],
    },
  ] satisfies Site[],
  ignoredInKeys: /^(?:utm_|(?:fbclid|gclid|mc_cid|mc_eid|igshid|si|ref|ref_src)$)/i,
}

const CURRENT_NAMES = new Set([
  'cplk',
  'vrfl',
  'mdxt',
  'stkn',
  'gclsrc',
  'gad_source',
  'gad_campaignid',
  'yclid',
  'mkt_tok',
  '_ga',
  '_gl',
  '_hsenc',
  '_hsmi',
  '__hstc',
  '__hssc',
  '__hsfp',
  'oly_enc_id',
  'oly_anon_id',
  'vero_id',
  'wickedid',
])
const CURRENT_PREFIXES = ['hsa_', 'pk_', 'mtm_']

/** Only checks `STORED_RULE_LISTS`. */
export function isTrackingParam(param: string, host: string): boolean {
  const name = param.toLowerCase()
  const { everywhere, prefixes, perSite } = STORED_RULE_LISTS
  return (
    everywhere.has(name) ||
    prefixes.some((prefix) => name.startsWith(prefix)) ||
    perSite.some(({ hosts, params }) => params.includes(name) && isOnSite(host, hosts))
  )
}

export function isCurrentTag(param: string, host: string): boolean {
  const name = param.toLowerCase()
  return (
    CURRENT_NAMES.has(name) ||
    CURRENT_PREFIXES.some((prefix) => name.startsWith(prefix)) ||
    isTrackingParam(param, host)
  )
}
