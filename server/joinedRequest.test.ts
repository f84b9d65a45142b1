import { once } from 'node:events'
import { connect } from 'node:net'
import { Readable } from 'node:stream'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestServer } from './testServer'

test('a body that somebody sends byte by byte is read in few pieces, without any sign-in', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const handedOn = vi.spyOn(Readable.prototype, 'push')
  onTestFinished(() => handedOn.mockRestore())
  const chunk = (text: string) => `${text.length.toString(16)}\r\n${text}\r\n`
  const body = [...JSON.stringify({ code: 'x'.repeat(50_000) }), ''].map(chunk).join('')
  const socket = connect(Number(new URL(server.url).port), 'localhost')
  const head = 'HTTP/1.1\r\nhost: x\r\ntransfer-encoding: chunked'
  socket.write(`POST ${paths.imports.upload} ${head}\r\n\r\n${body}`)
  const [answer] = await once(socket, 'data')
  socket.destroy()
  expect(String(answer)).toContain('That code isn’t right')
  expect(handedOn.mock.calls.length).toBeLessThan(100)
})
