import type { SourceKind } from '@fendles/core/wire/noteSource'
import {
  ChatIcon,
  FilesKindIcon,
  type Glyph,
  ImageSourceIcon,
  PageSourceIcon,
  RecordingSourceIcon,
  UserIcon,
  VideoSourceIcon,
  WebsitesKindIcon,
} from '@fendles/design/glyphs/icons'

const GLYPHS: Record<SourceKind, Glyph> = {
  video: VideoSourceIcon,
  audio: RecordingSourceIcon,
  image_post: ImageSourceIcon,
  carousel: ImageSourceIcon,
  thread: ChatIcon,
  article: PageSourceIcon,
  website: WebsitesKindIcon,
  file: FilesKindIcon,
  profile: UserIcon,
}

export function sourceGlyph(kind: SourceKind | null): Glyph {
  return kind === null ? ChatIcon : GLYPHS[kind]
}
