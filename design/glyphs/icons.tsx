// Each icon has its own import, because the package's index would add all of its icons to the app.
import type { LucideIcon } from 'lucide-react-native'
import FormatDrawing from 'lucide-react-native/icons/a-large-small'
import ArchiveDrawing from 'lucide-react-native/icons/archive'
import NextWeekDrawing from 'lucide-react-native/icons/arrow-right-to-line'
import SendDrawing from 'lucide-react-native/icons/arrow-up'
import SortDrawing from 'lucide-react-native/icons/arrow-up-down'
import OpenLinkDrawing from 'lucide-react-native/icons/arrow-up-right'
import HotelDrawing from 'lucide-react-native/icons/bed'
import RemindDrawing from 'lucide-react-native/icons/bell'
import BoldDrawing from 'lucide-react-native/icons/bold'
import BookDrawing from 'lucide-react-native/icons/book-open'
import OrganisationDrawing from 'lucide-react-native/icons/building-2'
import CalendarDrawing from 'lucide-react-native/icons/calendar'
import EventDrawing from 'lucide-react-native/icons/calendar-fold'
import NoDateDrawing from 'lucide-react-native/icons/calendar-minus'
import NewEventDrawing from 'lucide-react-native/icons/calendar-plus'
import CheckDrawing from 'lucide-react-native/icons/check'
import CaretDownDrawing from 'lucide-react-native/icons/chevron-down'
import CaretLeftDrawing from 'lucide-react-native/icons/chevron-left'
import CaretRightDrawing from 'lucide-react-native/icons/chevron-right'
import AlertDrawing from 'lucide-react-native/icons/circle-alert'
import TaskDrawing from 'lucide-react-native/icons/circle-check'
import FilmDrawing from 'lucide-react-native/icons/clapperboard'
import TimeDrawing from 'lucide-react-native/icons/clock'
import CodeDrawing from 'lucide-react-native/icons/code'
import CafeDrawing from 'lucide-react-native/icons/coffee'
import RecipeDrawing from 'lucide-react-native/icons/cooking-pot'
import CopyDrawing from 'lucide-react-native/icons/copy'
import MoreDrawing from 'lucide-react-native/icons/ellipsis'
import FileDrawing from 'lucide-react-native/icons/file'
import PageDrawing from 'lucide-react-native/icons/file-text'
import ImportDrawing from 'lucide-react-native/icons/folder-input'
import ExportDrawing from 'lucide-react-native/icons/folder-output'
import WebsiteDrawing from 'lucide-react-native/icons/globe'
import CourseDrawing from 'lucide-react-native/icons/graduation-cap'
import GripDrawing from 'lucide-react-native/icons/grip-vertical'
import TopicDrawing from 'lucide-react-native/icons/hash'
import HomeDrawing from 'lucide-react-native/icons/house'
import ImageDrawing from 'lucide-react-native/icons/image'
import DetailsDrawing from 'lucide-react-native/icons/info'
import ItalicDrawing from 'lucide-react-native/icons/italic'
import MuseumDrawing from 'lucide-react-native/icons/landmark'
import MapStyleDrawing from 'lucide-react-native/icons/layers'
import FendlesDrawing from 'lucide-react-native/icons/layout-grid'
import SummaryDrawing from 'lucide-react-native/icons/letter-text'
import KeyPointsDrawing from 'lucide-react-native/icons/lightbulb'
import LinkDrawing from 'lucide-react-native/icons/link'
import ListDrawing from 'lucide-react-native/icons/list'
import OutdentDrawing from 'lucide-react-native/icons/list-indent-decrease'
import IndentDrawing from 'lucide-react-native/icons/list-indent-increase'
import NumberedListDrawing from 'lucide-react-native/icons/list-ordered'
import ChecklistDrawing from 'lucide-react-native/icons/list-todo'
import LocateDrawing from 'lucide-react-native/icons/locate-fixed'
import SignOutDrawing from 'lucide-react-native/icons/log-out'
import EmailDrawing from 'lucide-react-native/icons/mail'
import MapDrawing from 'lucide-react-native/icons/map'
import PlaceDrawing from 'lucide-react-native/icons/map-pin'
import NewPlaceDrawing from 'lucide-react-native/icons/map-pin-plus'
import ChatDrawing from 'lucide-react-native/icons/message-circle'
import RecordingDrawing from 'lucide-react-native/icons/mic'
import MinusDrawing from 'lucide-react-native/icons/minus'
import MountainDrawing from 'lucide-react-native/icons/mountain'
import ArticleDrawing from 'lucide-react-native/icons/newspaper'
import NoteDrawing from 'lucide-react-native/icons/notebook-pen'
import BackgroundDrawing from 'lucide-react-native/icons/palette'
import AttachDrawing from 'lucide-react-native/icons/paperclip'
import PauseDrawing from 'lucide-react-native/icons/pause'
import RewriteDrawing from 'lucide-react-native/icons/pen-line'
import EditDrawing from 'lucide-react-native/icons/pencil'
import PhoneDrawing from 'lucide-react-native/icons/phone'
import PlayDrawing from 'lucide-react-native/icons/play'
import ConnectionsDrawing from 'lucide-react-native/icons/plug'
import PlusDrawing from 'lucide-react-native/icons/plus'
import PodcastDrawing from 'lucide-react-native/icons/podcast'
import RedoDrawing from 'lucide-react-native/icons/redo-2'
import SyncDrawing from 'lucide-react-native/icons/refresh-cw'
import RepeatDrawing from 'lucide-react-native/icons/repeat'
import ScalesDrawing from 'lucide-react-native/icons/scale'
import SearchDrawing from 'lucide-react-native/icons/search'
import ShareDrawing from 'lucide-react-native/icons/share'
import PrivacyDrawing from 'lucide-react-native/icons/shield-check'
import ProductDrawing from 'lucide-react-native/icons/shopping-bag'
import CartDrawing from 'lucide-react-native/icons/shopping-cart'
import SlidersDrawing from 'lucide-react-native/icons/sliders-horizontal'
import WeekendDrawing from 'lucide-react-native/icons/sofa'
import SparklesDrawing from 'lucide-react-native/icons/sparkles'
import ProofreadDrawing from 'lucide-react-native/icons/spell-check'
import OwnTaskDrawing from 'lucide-react-native/icons/square-arrow-up-right'
import CodeBlockDrawing from 'lucide-react-native/icons/square-code'
import ShopDrawing from 'lucide-react-native/icons/store'
import BlocksDrawing from 'lucide-react-native/icons/stretch-horizontal'
import StrikethroughDrawing from 'lucide-react-native/icons/strikethrough'
import TodayDrawing from 'lucide-react-native/icons/sun'
import TomorrowDrawing from 'lucide-react-native/icons/sunrise'
import QuoteDrawing from 'lucide-react-native/icons/text-quote'
import FindInTextDrawing from 'lucide-react-native/icons/text-search'
import TheatreDrawing from 'lucide-react-native/icons/theater'
import StationDrawing from 'lucide-react-native/icons/train-front'
import DeleteDrawing from 'lucide-react-native/icons/trash-2'
import ParkDrawing from 'lucide-react-native/icons/trees'
import UnderlineDrawing from 'lucide-react-native/icons/underline'
import UndoDrawing from 'lucide-react-native/icons/undo-2'
import BrokenLinkDrawing from 'lucide-react-native/icons/unlink'
import UserDrawing from 'lucide-react-native/icons/user-round'
import RestaurantDrawing from 'lucide-react-native/icons/utensils'
import VideoDrawing from 'lucide-react-native/icons/video'
import BeachDrawing from 'lucide-react-native/icons/waves'
import WifiDrawing from 'lucide-react-native/icons/wifi'
import BarDrawing from 'lucide-react-native/icons/wine'
import CrossDrawing from 'lucide-react-native/icons/x'
import type { ComponentType } from 'react'

export type Glyph = ComponentType<GlyphProps>
type GlyphProps = { color: string; size: number }

/** A tab's icon is bolder while the tab is selected. */
export type TabGlyph = ComponentType<GlyphProps & { active?: boolean }>

/** The size for which the icons are designed. */
const DRAWING_SIZE = 24

export const AlertIcon = glyph(AlertDrawing)
export const ArchiveIcon = glyph(ArchiveDrawing)
export const AttachIcon = glyph(AttachDrawing)
export const BackgroundIcon = glyph(BackgroundDrawing)
export const BlocksViewIcon = glyph(BlocksDrawing)
export const BrokenLinkIcon = glyph(BrokenLinkDrawing)
export const CalendarIcon = tabGlyph(CalendarDrawing)
export const CapturePlusIcon = glyph(PlusDrawing, { line: 2 })
export const CaretDownIcon = glyph(CaretDownDrawing)
export const CaretLeftIcon = glyph(CaretLeftDrawing)
export const CaretRightIcon = glyph(CaretRightDrawing)
export const CartIcon = glyph(CartDrawing)
export const ChatIcon = tabGlyph(ChatDrawing)
export const CheckIcon = glyph(CheckDrawing, { line: 2 })
export const ClearIcon = glyph(CrossDrawing)
export const ConnectionsIcon = glyph(ConnectionsDrawing)
export const CopyIcon = glyph(CopyDrawing)
export const DeleteIcon = glyph(DeleteDrawing)
export const DetailsIcon = glyph(DetailsDrawing)
export const EditIcon = glyph(EditDrawing)
export const EmailIcon = glyph(EmailDrawing)
export const ExportIcon = glyph(ExportDrawing)
export const FendlesIcon = tabGlyph(FendlesDrawing)
export const FindInTextIcon = glyph(FindInTextDrawing)
export const GripIcon = glyph(GripDrawing)
export const HomeIcon = tabGlyph(HomeDrawing)
export const ImportIcon = glyph(ImportDrawing)
export const LinkIcon = glyph(LinkDrawing)
export const ListViewIcon = glyph(ListDrawing)
export const LocateIcon = glyph(LocateDrawing)
export const MapIcon = tabGlyph(MapDrawing)
export const MapStyleIcon = glyph(MapStyleDrawing)
export const MinusIcon = glyph(MinusDrawing, { line: 2 })
export const MoreIcon = glyph(MoreDrawing)
export const NewEventIcon = glyph(NewEventDrawing)
export const NewPlaceIcon = glyph(NewPlaceDrawing)
export const OpenLinkIcon = glyph(OpenLinkDrawing)
export const OrganisationIcon = glyph(OrganisationDrawing)
export const PauseIcon = glyph(PauseDrawing)
export const PhoneIcon = glyph(PhoneDrawing)
export const PlayIcon = glyph(PlayDrawing)
export const PrivacyIcon = glyph(PrivacyDrawing)
export const ScalesIcon = glyph(ScalesDrawing)
export const SearchIcon = glyph(SearchDrawing)
export const SendIcon = glyph(SendDrawing, { line: 2 })
export const ShareIcon = glyph(ShareDrawing)
export const SignOutIcon = glyph(SignOutDrawing)
export const SlidersIcon = glyph(SlidersDrawing)
export const SortIcon = glyph(SortDrawing)
export const SparklesIcon = glyph(SparklesDrawing)
export const SyncIcon = glyph(SyncDrawing)
export const TopicIcon = glyph(TopicDrawing)
export const UserIcon = glyph(UserDrawing)
export const WifiIcon = glyph(WifiDrawing)

export const TasksTabIcon = tabGlyph(TaskDrawing)
export const TodayIcon = glyph(TodayDrawing)
export const TomorrowIcon = glyph(TomorrowDrawing)
export const WeekendIcon = glyph(WeekendDrawing)
export const NextWeekIcon = glyph(NextWeekDrawing)
export const NoDateIcon = glyph(NoDateDrawing)
export const OwnTaskIcon = glyph(OwnTaskDrawing)
export const TimeIcon = glyph(TimeDrawing)
export const RepeatIcon = glyph(RepeatDrawing)
export const RemindIcon = glyph(RemindDrawing)
export const ChecklistIcon = glyph(ChecklistDrawing)

export const BoldIcon = glyph(BoldDrawing)
export const CodeIcon = glyph(CodeDrawing)
export const CodeBlockIcon = glyph(CodeBlockDrawing)
export const FormatIcon = glyph(FormatDrawing)
export const ItalicIcon = glyph(ItalicDrawing)
export const NumberedListIcon = glyph(NumberedListDrawing)
export const IndentIcon = glyph(IndentDrawing)
export const OutdentIcon = glyph(OutdentDrawing)
export const QuoteIcon = glyph(QuoteDrawing)
export const RedoIcon = glyph(RedoDrawing)
export const StrikethroughIcon = glyph(StrikethroughDrawing)
export const UnderlineIcon = glyph(UnderlineDrawing)
export const UndoIcon = glyph(UndoDrawing)

export const ProofreadIcon = glyph(ProofreadDrawing)
export const RewriteIcon = glyph(RewriteDrawing)
export const SummaryIcon = glyph(SummaryDrawing)
export const KeyPointsIcon = glyph(KeyPointsDrawing)

export const ArticlesKindIcon = glyph(ArticleDrawing)
export const BooksKindIcon = glyph(BookDrawing)
export const CoursesKindIcon = glyph(CourseDrawing)
export const EventsKindIcon = glyph(EventDrawing)
export const FilesKindIcon = glyph(FileDrawing)
export const MoviesKindIcon = glyph(FilmDrawing)
export const NotesKindIcon = glyph(NoteDrawing)
export const PlacesKindIcon = glyph(PlaceDrawing)
export const PodcastsKindIcon = glyph(PodcastDrawing)
export const ProductsKindIcon = glyph(ProductDrawing)
export const RecipesKindIcon = glyph(RecipeDrawing)
export const TasksKindIcon = glyph(TaskDrawing)
export const WebsitesKindIcon = glyph(WebsiteDrawing)

export const ImageSourceIcon = glyph(ImageDrawing)
export const PageSourceIcon = glyph(PageDrawing)
export const RecordingSourceIcon = glyph(RecordingDrawing)
export const VideoSourceIcon = glyph(VideoDrawing)

/** Keeps the line width constant at every size, so that icons of different sizes match. */
function glyph(Drawing: LucideIcon, { line = 1.5 } = {}): Glyph {
  return ({ color, size }) => (
    <Drawing color={color} size={size} strokeWidth={(line * DRAWING_SIZE) / size} />
  )
}

function tabGlyph(Drawing: LucideIcon): TabGlyph {
  const Rest = glyph(Drawing)
  const Active = glyph(Drawing, { line: 2.25 })
  return ({ active = false, ...props }) => (active ? <Active {...props} /> : <Rest {...props} />)
}

export const BarPlaceIcon = glyph(BarDrawing)
export const BeachPlaceIcon = glyph(BeachDrawing)
export const CafePlaceIcon = glyph(CafeDrawing)
export const HotelPlaceIcon = glyph(HotelDrawing)
export const MountainPlaceIcon = glyph(MountainDrawing)
export const MuseumPlaceIcon = glyph(MuseumDrawing)
export const ParkPlaceIcon = glyph(ParkDrawing)
export const RestaurantPlaceIcon = glyph(RestaurantDrawing)
export const ShopPlaceIcon = glyph(ShopDrawing)
export const StationPlaceIcon = glyph(StationDrawing)
export const TheatrePlaceIcon = glyph(TheatreDrawing)
export const TownPlaceIcon = glyph(OrganisationDrawing)
