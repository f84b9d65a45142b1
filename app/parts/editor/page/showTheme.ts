import type { EditorFont, EditorTheme } from '@fendles/core/editor-messages/phoneMessages'
import { bytesOfBase64 } from '@fendles/core/values/base64'

export function showTheme({ mode, colors, fonts = [] }: EditorTheme): void {
  const root = document.documentElement
  root.dataset.mode = mode
  for (const [name, color] of Object.entries(colors)) root.style.setProperty(`--${name}`, color)
  for (const font of fonts) void addFont(font)
}

async function addFont({ family, weight, italic, data }: EditorFont): Promise<void> {
  const style = italic ? 'italic' : 'normal'
  const face = new FontFace(family, bytesOfBase64(data), { weight: String(weight), style })
  document.fonts.add(await face.load())
}
