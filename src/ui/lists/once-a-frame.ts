/**
 * Returns a function that runs `task` at most once per frame. For example, if the function is called ten times in one
 * frame, `task` runs immediately and once more in the next frame.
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
