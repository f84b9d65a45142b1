/** A list marker that may be part of the text, as in "24. Dezember" or "- 5 °C". */
export const TYPED_MARKER = /^\s*(?:\d+[.)]|[-+](?=\s+\d))\s+/

/** Text that looks like a quote but is an amount or an emoticon, as in ">5 kg". */
export const TYPED_QUOTE_MARKER = /^ {0,3}>+(?=[\d:;_=])/
