// Browsers refuse module scripts on pages opened from a file. So the build turns each module of the app into a plain
// script, which registers itself here.
globalThis.phoneModules = (() => {
  const added = new Map();
  const loading = new Map();

  const fetchScript = (name) =>
    new Promise((resolve, reject) => {
      const script = document.createElement('script');
      script.src = name;
      script.onload = resolve;
      script.onerror = () => {
        script.remove();
        reject(new Error(`${name} could not be loaded`));
      };
      document.head.append(script);
    }).finally(() => loading.delete(name));

  // Loads the file of a module and those of all its imports. `seen` prevents endless recursion if modules import each
  // other.
  const gather = async (name, seen) => {
    if (seen.has(name)) return;
    seen.add(name);
    if (!added.has(name)) {
      if (!loading.has(name)) loading.set(name, fetchScript(name));
      await loading.get(name);
    }
    await Promise.all(added.get(name).needs.map((needed) => gather(needed, seen)));
  };

  const run = (name) => {
    const file = added.get(name);
    if (!file.module) {
      file.module = { exports: {} };
      file.body(file.module, run, load);
    }
    return file.module.exports;
  };

  const load = async (name) => {
    await gather(name, new Set());
    return run(name);
  };

  return { add: (name, needs, body) => added.set(name, { needs, body }), run };
})();
