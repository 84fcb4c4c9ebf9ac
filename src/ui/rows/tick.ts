/** The state of a tick: yes, no, or nothing decided yet. */
export type Tick = boolean | null;

/** The state after a tick was pressed. Only one with three states goes back to undecided. */
export function nextTick(tick: Tick | undefined, threeStates = false): Tick {
  if (!threeStates) return tick !== true;
  if (tick === false) return true;
  return tick === true ? null : false;
}
