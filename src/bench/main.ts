/** One build contains both benchmarks. "?page=stores" in the address starts the one for the stores. */
if (new URLSearchParams(location.search).get('page') === 'stores') void import('./stores-bench');
else void import('./list-bench');
