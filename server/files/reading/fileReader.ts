import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { createReader } from '../../apart/createReader'
import type { FileReading, FileToRead } from './fileReading'

export const UNREADABLE = {
  problem: 'Fendles couldn’t read this file. It may be damaged or too large.',
}

const read = createReader<FileToRead, FileReading>(join(import.meta.dirname, 'readerProcess.ts'))

/** Each person's files are read one after another. */
export async function readInSeparateProcess(
  account: AccountId,
  file: FileToRead,
  stopped: AbortSignal,
): Promise<FileReading> {
  return (await read(account, file, stopped)) ?? UNREADABLE
}
