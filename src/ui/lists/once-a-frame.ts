/**
 * Returns a function that runs `task`, but at most once per frame. If `task` has already run in this frame, it runs
 * again in the next one.
 */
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
