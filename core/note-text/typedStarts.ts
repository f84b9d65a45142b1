/** A list marker that may be part of the text, as in "24. Dezember", "2026." or "- 5 °C". */
export const TYPED_MARKER = /^\s*(?:\d+[.)](?:\s+|$)|[-+]\s+(?=\d))/

/** A ">" that is part of the text and doesn't begin a quote, as in ">5 kg" or ">:(". */
export const TYPED_QUOTE_MARKER = /^ {0,3}>+(?=[\d:;_=])/
