// Given as `BROWSER` to tools that open their page by themselves: the address goes into their log in place of a window.
console.log(`Local: ${process.argv.at(-1)}`);
