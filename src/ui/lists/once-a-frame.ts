/** Runs `task` at most once per frame: at once if it hasn't run in this frame yet, otherwise in the next one. */
export function onceAFrame(task: () => void): () => void {
  let state: 'free' | 'done' | 'asked again' = 'free';
  const run = () => {
    state = 'done';
    requestAnimationFrame(() => {
      if (state === 'asked again') run();
      else state = 'free';
    });
    task();
  };
  return () => {
    if (state === 'free') run();
    else state = 'asked again';
  };
}
