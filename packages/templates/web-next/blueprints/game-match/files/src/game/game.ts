import { draw } from "./draw";
import type { Game } from "./kit/tova-game";
import { height, start, update, width } from "./rules";

/** What happens is in `rules.ts`, how it looks in `draw.ts`, the numbers to play with in `tune.ts`. */
export const game: Game = { id: "__APP_SLUG__", width, height, start, update, draw };
