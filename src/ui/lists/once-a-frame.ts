/** Runs `task` at most once a frame: at once when this frame has seen no run yet, else in the next one. */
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
