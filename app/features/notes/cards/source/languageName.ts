/** A fixed list, because `Intl.DisplayNames` is missing on phones. */
const NAMES = new Map(
  Object.entries({
    ar: 'Arabic',
    bn: 'Bengali',
    cs: 'Czech',
    da: 'Danish',
    de: 'German',
    el: 'Greek',
    en: 'English',
    es: 'Spanish',
    fa: 'Persian',
    fi: 'Finnish',
    fr: 'French',
    gu: 'Gujarati',
    he: 'Hebrew',
    hi: 'Hindi',
    hu: 'Hungarian',
    id: 'Indonesian',
    it: 'Italian',
    ja: 'Japanese',
    kn: 'Kannada',
    ko: 'Korean',
    ml: 'Malayalam',
    mr: 'Marathi',
    ms: 'Malay',
    nb: 'Norwegian',
    nl: 'Dutch',
    no: 'Norwegian',
    pa: 'Punjabi',
    pl: 'Polish',
    pt: 'Portuguese',
    ro: 'Romanian',
    ru: 'Russian',
    sv: 'Swedish',
    sw: 'Swahili',
    ta: 'Tamil',
    te: 'Telugu',
    th: 'Thai',
    tl: 'Tagalog',
    tr: 'Turkish',
    uk: 'Ukrainian',
    ur: 'Urdu',
    vi: 'Vietnamese',
    zh: 'Chinese',
  }),
)

/** The English name of a language code such as "pt-BR". */
export function languageName(code: string | null): string | null {
  const [language = ''] = (code ?? '').trim().toLowerCase().split(/[-_]/, 1)
  return NAMES.get(language) ?? null
}
