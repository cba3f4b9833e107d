/*
 * Draws the arrows, buttons, locks, clocks and other symbols of the app's controls. An icon gives
 * picture a function that returns its shapes from back to front, so a later shape covers an
 * earlier one. Lucide symbols and the handwritten paths share a grid of 24 by 24. An icon of
 * another size fits its symbol to the canvas with onDisc or place, so its numbers have to change
 * together with the size given to picture.
 */
import {
  ArrowBigRight,
  ArrowLeft,
  ArrowRight as ArrowRightSymbol,
  ChartNoAxesColumn,
  Check,
  ChevronDown,
  ChevronRight,
  ChevronUp,
  CircleArrowLeft,
  CircleChevronDown,
  CircleDashed,
  Clock3,
  CloudExclamationPoint,
  CloudOff,
  Cog,
  Copy,
  Delete,
  Eye,
  Files,
  GripVertical,
  ImageOff,
  Info,
  Lock,
  LockOpen,
  MoveRight,
  Pause,
  Play,
  Plus,
  Settings,
  SquarePlus,
  SquareX,
  Timer,
  Trash,
  TrashLeaf,
  Undo2,
  X,
} from 'lucide';
import { picture } from './drawing/Drawing';
import { circle, type Outline, rect } from './drawing/paths';
import { area, fill, line, onDisc, place } from './drawing/shapes';

/**
 * Passes the size to both onDisc and picture, so that the disc and its canvas can't drift apart.
 */
const button = (symbol: Outline, size: number, scale = 1) =>
  picture(() => onDisc([line(symbol)], size, scale), size);

export const Back = picture(() => [line(ArrowLeft)]);
export const ArrowRight = picture(() => [line(ArrowRightSymbol)]);
export const ArrowRightV2 = picture(() => [line(ArrowBigRight)]);
export const ArrowLine = picture(() => [line(MoveRight)]);
export const UtilRight = picture(() => [line(ChevronRight)]);
export const Arrow = picture(() => [line(CircleChevronDown)]);
export const ExpandIcon = picture(() => [line(ChevronDown)]);
export const CollapseIcon = picture(() => [line(ChevronUp)]);
export const CollapseIconV2 = picture(() => [
  fill('M5.7 15.75a.5.5 0 0 1-.4-.8L11.3 7.9a.5.5 0 0 1 .8 0l6 7.05a.5.5 0 0 1-.4.8Z'),
]);

export const AddButton = button(Plus, 46, 1.1);
export const AddIcon = picture(() => [line(Plus)]);
export const UtilAdd = button(Plus, 32, 0.9);
export const UtilClose = button(X, 32, 0.8);
/**
 * Doesn't use button, because that only strokes its symbol, while area also fills it. The 50
 * appears twice and has to stay the same in both places.
 */
export const PlayButton = picture(() => onDisc([area(Play, 'iconColor')], 50, 0.95), 50);
export const PauseButton = picture(() => onDisc([area(Pause, 'iconColor')], 50, 0.95), 50);
export const Select = picture(() => [line(CircleDashed)]);
export const CheckIcon = picture(() => [line(Check, 'iconColor', 2.5)]);
/**
 * Two thirds of the 24 grid is 16, exactly the size of the canvas.
 */
export const VIcon = picture(() => place([line(Check, 'iconColor', 2.5)], 0, 0, 2 / 3), 16);

export const Backspace = picture(() => [line(Delete)]);
export const CopyIcon = picture(() => [line(Copy)]);
export const CopyIconV2 = picture(() => [line(Files)]);
export const DragDropIcon = picture(() => [line(GripVertical)]);
export const PaperBin = picture(() => [line(Trash)]);
export const Undo = picture(() => [line(Undo2)]);
export const NoImageIcon = picture(() => [line(ImageOff)]);
export const SettingsIcon = picture(() => [area(Settings, 'cardColor', 'inactiveTabColor')]);
export const InfoIcon = picture(() => [line(Info)]);
export const InfoIconV2 = picture(() => [
  fill(`${circle(12, 12, 10)}${rect(11, 10.5, 2, 7, 1)}${circle(12, 7.5, 1.3)}`),
]);
export const LockIcon = picture(() => [line(Lock)]);
export const UnLockIcon = picture(() => [line(LockOpen)]);

export const CloudConnectionOfflineIcon = picture(() => [line(CloudOff)]);
export const CloudWarning = picture(() => [line(CloudExclamationPoint)]);

export const DurationSmallIcon = picture(() => place([line(Clock3)], 0, 0, 2 / 3), 16);
export const DurationTimeIcon = picture(() => [line(Timer)]);
/** A smooth line from one level up to the next. */
export const TransitionTimeIcon = picture(() => [
  line('M3 18h2.5c6 0 7-12 13-12H21'),
  fill(`${circle(4, 18, 2.5)}${circle(20, 6, 2.5)}`),
]);

const slash = 'M4 4l16 16';
export const UtilEye = picture(() => [line(Eye)]);
/**
 * The order matters: the wide slash in the card colour cuts a gap into the eye, and the thinner
 * slash then lies in that gap. Swapped, the wide one would cover the other. The gap looks empty
 * only on a background in the card colour.
 */
export const UtilEyePasive = picture(() => [
  line(Eye),
  line(slash, 'cardColor', 5),
  line(slash, 'accentColor'),
]);

export const MarvoPaperBin = picture(() => [line(TrashLeaf)]);
export const MarvoSettingsIcon = picture(() => [line(Cog)]);
export const MarvoUtilAdd = picture(() => [line(SquarePlus)]);
export const MarvoUtilBack = picture(() => [line(CircleArrowLeft)]);
export const MarvoUtilClose = picture(() => [line(SquareX)]);

/**
 * Built once and shared by both icons below. Scaled by 0.75, the chart takes up 18 of the 24 units
 * and starts at y = 6. The sign in the upper right is centred on (18, 6): a plus for opening, a
 * minus for closing.
 */
const chart = place([line(ChartNoAxesColumn)], 0, 6, 0.75);
export const UtilOpenChart = picture(() => [...chart, line('M14.5 6h7M18 2.5v7')]);
export const UtilCloseChart = picture(() => [...chart, line('M14.5 6h7')]);
