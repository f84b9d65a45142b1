/*
 * Sends an upload as raw HTTP over a socket, which gives the test exact control over the size of
 * each chunk. Moderately small pieces must be joined and answered normally, while single bytes
 * must get the connection closed without an answer.
 */
import { connect } from 'node:net'
import { Readable } from 'node:stream'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test, vi } from 'vitest'
import { JoinedRequest } from './joinedRequest'
import { startTestServer } from './testServer'

async function sendInPieces(length: number): Promise<{ answer: string; handedOn: number }> {
  const server = await startTestServer()
  onTestFinished(server.stop)
  // `JoinedRequest` hands on joined pieces through this method, but other streams in the process
  // use it too, so the tests can only check an upper limit.
  const handedOn = vi.spyOn(Readable.prototype, 'push')
  onTestFinished(() => handedOn.mockRestore())
  const pieces = JSON.stringify({ code: 'x'.repeat(50_000) }).match(
    new RegExp(`.{1,${length}}`, 'g'),
  )
  const chunk = (text: string) => `${text.length.toString(16)}\r\n${text}\r\n`
  // The empty last piece becomes `0` and two line breaks, which ends a chunked body.
  const body = [...(pieces ?? []), ''].map(chunk).join('')
  const socket = connect(Number(new URL(server.url).port), 'localhost')
  socket.on('error', () => {})
  const head = 'HTTP/1.1\r\nhost: x\r\ntransfer-encoding: chunked'
  socket.write(`POST ${paths.imports.upload} ${head}\r\n\r\n${body}`)
  // If the connection closes before any data arrives, this resolves with the boolean of the close
  // event, so the answer contains no 'HTTP'.
  const answer = await new Promise((resolve) => socket.once('data', resolve).once('close', resolve))
  socket.destroy()
  return { answer: String(answer), handedOn: handedOn.mock.calls.length }
}

test('joins a body that is sent in hundreds of small pieces', async () => {
  // The body has 50,011 characters and makes 334 pieces, below the limit of 500. About 110 pieces
  // fill 16 KB, so only a few joined ones are handed on.
  const { answer, handedOn } = await sendInPieces(150)
  // The server can only check the code after reading the whole body.
  expect(answer).toContain('That code isn’t right')
  expect(handedOn).toBeLessThan(50)
})

test('closes the connection and stops parsing if a body is sent byte by byte', async () => {
  const parsed = vi.spyOn(JoinedRequest.prototype, 'push')
  onTestFinished(() => parsed.mockRestore())
  const { answer } = await sendInPieces(1)
  expect(answer).not.toContain('HTTP')
  expect(parsed.mock.calls.length).toBeLessThan(1000)
})
