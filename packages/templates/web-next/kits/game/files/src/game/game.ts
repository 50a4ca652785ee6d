import { type Game, gameHook, input } from "./kit/tova-game";
import { tune } from "./tune";

let x = 0;

/** The smallest game there is: a dot that can be pushed aside. Make it yours. */
export const game: Game = {
  width: 360,
  height: 640,
  start() {
    x = 180;
  },
  update(seconds) {
    x += (Number(input.right) - Number(input.left)) * 200 * tune.speed.value * seconds;
    if (x < 0 || x > 360) gameHook.over();
  },
  draw(paint) {
    paint.fillStyle = "#e0825c";
    paint.beginPath();
    paint.arc(x, 320, 20, 0, Math.PI * 2);
    paint.fill();
  },
};
