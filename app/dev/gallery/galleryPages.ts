import type { ComponentType } from 'react'
import type { GalleryPageProps } from './galleryPageProps'
import { BandPage } from './pages/BandPage'
import { CardsPage } from './pages/CardsPage'
import { ColourPage } from './pages/ColourPage'
import { ControlsPage } from './pages/ControlsPage'
import { DenseRowsPage } from './pages/DenseRowsPage'
import { FramePage } from './pages/FramePage'
import { GlyphsPage } from './pages/GlyphsPage'
import { HeaderPage } from './pages/HeaderPage'
import { HomePage } from './pages/HomePage'
import { LibraryTroublePage } from './pages/LibraryTroublePage'
import { LoadingPage } from './pages/LoadingPage'
import { MenusPage } from './pages/MenusPage'
import { MessagesPage } from './pages/MessagesPage'
import { MotionPage } from './pages/MotionPage'
import { PickersPage } from './pages/PickersPage'
import { ReceiptSheetsPage } from './pages/ReceiptSheetsPage'
import { SelectionPage } from './pages/SelectionPage'
import { SelfCheckPage } from './pages/SelfCheckPage'
import { SettingsRowsPage } from './pages/SettingsRowsPage'
import { SheetsPage } from './pages/SheetsPage'
import { SketchKitPage } from './pages/SketchKitPage'
import { SyncSamplesPage } from './pages/SyncSamplesPage'
import { TestBuildSamplesPage } from './pages/TestBuildSamplesPage'
import { ToolsPage } from './pages/ToolsPage'
import { TypePage } from './pages/TypePage'

type GalleryPage = { id: string; title: string; Page: ComponentType<GalleryPageProps> }

export const galleryPages: GalleryPage[] = [
  { id: 'type', title: 'Type', Page: TypePage },
  { id: 'colour', title: 'Colour', Page: ColourPage },
  { id: 'glyphs', title: 'Glyphs', Page: GlyphsPage },
  { id: 'controls', title: 'Controls', Page: ControlsPage },
  { id: 'cards', title: 'Cards', Page: CardsPage },
  { id: 'home', title: 'Home', Page: HomePage },
  { id: 'frame', title: 'Frame', Page: FramePage },
  { id: 'header', title: 'Header', Page: HeaderPage },
  { id: 'dense-rows', title: 'Dense rows', Page: DenseRowsPage },
  { id: 'settings-rows', title: 'Settings rows', Page: SettingsRowsPage },
  { id: 'selection', title: 'Selection', Page: SelectionPage },
  { id: 'band', title: 'Band', Page: BandPage },
  { id: 'pickers', title: 'Pickers', Page: PickersPage },
  { id: 'sheets', title: 'Sheets', Page: SheetsPage },
  { id: 'menus', title: 'Menus', Page: MenusPage },
  { id: 'receipt-sheets', title: 'Receipt sheets', Page: ReceiptSheetsPage },
  { id: 'messages', title: 'Messages', Page: MessagesPage },
  { id: 'library-trouble', title: 'Library trouble', Page: LibraryTroublePage },
  { id: 'sync', title: 'Sync', Page: SyncSamplesPage },
  { id: 'test-builds', title: 'Test builds', Page: TestBuildSamplesPage },
  { id: 'loading', title: 'Loading', Page: LoadingPage },
  { id: 'motion', title: 'Motion', Page: MotionPage },
  { id: 'sketch-kit', title: 'Sketch kit', Page: SketchKitPage },
  { id: 'self-check', title: 'Self-check', Page: SelfCheckPage },
  { id: 'tools', title: 'Tools', Page: ToolsPage },
]
