// @ts-check
/**
 * The servers of a product know each other by the ports that their code names, where others may be: an app's page asks its
 * API. So each notes in one folder, as the name of a file, which port it wanted, which it has, and of which start it is.
 */
const fs = require('node:fs');
const { dirname, join } = require('node:path');

const namesIn = (/** @type {string} */ folder) => (fs.existsSync(folder) ? fs.readdirSync(folder) : []);

/**
 * @param {NodeJS.ProcessEnv} env What the programs of one start are told: the port that their website has here, and the one
 * on its maker's computer.
 */
function portNotes({
  TOVA_DOOR_PORTS: folder = '',
  TOVA_DOOR_START: here = '',
  TOVA_DOOR_USUAL: usual = here,
}) {
  const notes = (of = folder) => namesIn(of).map((note) => note.split('-'));
  const hasPort = (/** @type {string} */ port, of = folder) => notes(of).some(([, at]) => at === port);
  function places() {
    const found = new Map([[usual, here]]);
    for (const [wanted = '', at = ''] of notes()) found.set(wanted, at);
    return found;
  }
  return {
    ...{ folder, here, usual },
    /** Answers what takes the note away. */
    add(/** @type {string | number} */ wanted, /** @type {number} */ at) {
      const note = join(folder, `${wanted}-${at}-${here}`);
      fs.mkdirSync(folder, { recursive: true });
      // A watcher kills the server before this one, which can't take its note away.
      const before = namesIn(folder).filter((name) => name.startsWith(`${wanted}-`));
      for (const name of before) fs.rmSync(join(folder, name), { force: true });
      fs.writeFileSync(note, '');
      return () => fs.rmSync(note, { force: true });
    },
    isOwnPort: (/** @type {string} */ port) => hasPort(port),
    /** Each product has a folder beside this one. */
    isOfSomeProduct(/** @type {string} */ port) {
      const all = dirname(folder);
      return namesIn(all).some((product) => hasPort(port, join(all, product)));
    },
    /** Where the server is that the product's code looks for at this port. */
    portMeant: (/** @type {string} */ port) => places().get(port) ?? port,
    /** Where the product's code looks for the server that is here. */
    portWanted: (/** @type {string} */ port) =>
      [...places()].reverse().find(([wanted, at]) => at === port && wanted !== port)?.[0] ?? port,
    /** What this start has opened; the port for its website first. */
    opened() {
      const own = notes().flatMap(([, at = '', start]) => (start === here ? [at] : []));
      return own.sort((one, other) => Number(other === here) - Number(one === here));
    },
  };
}

module.exports = { portNotes };
