import { count } from '../wording/count'
import { failure } from '../wording/failure'

export const FILE_PROBLEMS = {
  network: "Couldn't reach the server.",
  unreadableReply: 'The server sent back something this app could not read.',
  server: 'The server had a problem.',
  tooMany: 'Too many uploads at once.',
  signedOut: 'You were signed out.',
  tooLarge: 'Too large to upload.',
  /** From a proxy. The upload is retried, because the limit can be changed, and other networks may have none. */
  overLimit: 'Too large for the network.',
  refused: 'The server refused this file.',
  fileGone: 'This file is no longer on the phone, so it cannot be sent.',
} as const

export type FileProblem = keyof typeof FILE_PROBLEMS

/** `problem` is the message that the device has stored, one of the texts in `FILE_PROBLEMS`. */
export type FailedFile = { kind: string; problem: string | null }

const NAMES: Record<string, string> = {
  image: 'a photo',
  video: 'a video',
  audio: 'a recording',
}

export function uploadFailureNotice(files: readonly FailedFile[]): string | null {
  const [first] = files
  if (!first) return null
  const object = files.length === 1 ? (NAMES[first.kind] ?? 'a file') : count(files.length, 'file')
  if (files.every(({ problem }) => problem === FILE_PROBLEMS.overLimit)) {
    const detail = 'too large for the network between this phone and the server'
    return failure({ verb: 'upload', object, detail })
  }
  const gone = files.filter(({ problem }) => problem === FILE_PROBLEMS.fileGone).length
  return failure({ verb: 'upload', object, detail: whatIsLeft(gone, files.length - gone) })
}

function whatIsLeft(gone: number, here: number): string {
  const onlyHere = 'only on this phone, open the note to try again'
  if (here === 0) return `${gone === 1 ? 'it is' : 'they are'} no longer on this phone`
  if (gone === 0) return `${here === 1 ? "it's" : "they're"} ${onlyHere}`
  const others = here === 1 ? 'The other is' : `The other ${here} are`
  return `${gone} ${gone === 1 ? 'is' : 'are'} no longer on this phone. ${others} ${onlyHere}`
}
