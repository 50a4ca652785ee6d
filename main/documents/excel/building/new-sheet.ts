import type { MediaImage } from '../../media/load-image.ts';
import type { CellValue } from '../cell-value.ts';

export interface SheetPicture {
  /** The cell of its top left corner. */
  at: string;
  /** In pixels. */
  width?: number;
  img: MediaImage;
}

export interface NewSheet {
  name: string;
  rows: CellValue[][];
  header?: boolean;
  pictures?: SheetPicture[];
}
