/** Text that looks like a list item but is a date, an ordinal or a negative temperature. */
export const TYPED_MARKER = /^\s*(?:\d+[.)]|[-+](?=\s+\d))\s+/

/** Text that looks like a quote but is an amount or an emoticon, as in ">5 kg". */
export const TYPED_QUOTE_MARKER = /^ {0,3}>+(?=[\d:;_=])/
