/** Hands items on in the order they came: at once, unless an earlier one is still on its way. Runs in pages too. */
export function inOrder<Item>(handOn: (item: Item) => void): (item: Item | Promise<Item>) => void {
  let onTheirWay = 0;
  let last = Promise.resolve();
  return (item) => {
    if (onTheirWay === 0 && !(item instanceof Promise)) {
      handOn(item);
      return;
    }
    onTheirWay += 1;
    last = Promise.all([item, last])
      .then(([arrived]) => handOn(arrived))
      // An item that never arrives has been dealt with by whoever was bringing it.
      .catch(() => {})
      .finally(() => {
        onTheirWay -= 1;
      });
  };
}
