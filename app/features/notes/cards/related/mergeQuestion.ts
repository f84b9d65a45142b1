import { withoutTrailing } from '@fendles/core/values/withoutTrailing'

export function mergeQuestion(
  otherTitle: string,
  { keepsOther, access }: { keepsOther: boolean; access: string | null },
) {
  // An untitled note may be named by its first sentence. Remove that sentence's full stop, because the name is quoted
  // in the middle of another sentence.
  const other = `“${withoutTrailing(otherTitle, '.')}”`
  const what = keepsOther
    ? `Words from both go into ${other}. This note is deleted.`
    : `Words from both go into this note. ${other} is deleted.`
  return {
    question: 'Merge these two notes',
    body: access === null ? what : `${what} ${access}`,
    confirm: 'Merge',
  }
}
