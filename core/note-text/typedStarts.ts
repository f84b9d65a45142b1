/** What begins like a list item, but is a date, a place or a temperature below zero. */
export const TYPED_MARKER = /^\s*(?:\d+[.)]|[-+](?=\s+\d))\s+/

/** What begins like a quote, but is an amount or a face, as in ">5 kg". */
export const TYPED_QUOTE_SIGN = /^ {0,3}>+(?=[\d:;_=])/
