/**
 * How something stands. `empty`, `half`, `out`: how far it has come to its users; `behind`: they have an older one.
 * `next` and `due` wait for the person, the second urgently; `working` is Tova's turn, `waiting` a store's.
 */
export type SignKind =
  | 'empty'
  | 'half'
  | 'out'
  | 'behind'
  | 'next'
  | 'due'
  | 'working'
  | 'waiting'
  | 'passed'
  | 'failed'
  | 'settings'
  | 'web'
  | 'code'
  | 'history';
