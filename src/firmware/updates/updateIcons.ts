import { RotateCw, TriangleAlert } from 'lucide';
import { picture } from '#/icons/drawing/Drawing';
import { line } from '#/icons/drawing/shapes';

export const RefreshIcon = picture(() => [line(RotateCw)]);
export const WarningIcon = picture(() => [line(TriangleAlert)]);
