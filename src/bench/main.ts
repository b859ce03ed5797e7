/** One build for both measured pages: "?page=stores" opens the second. */
if (new URLSearchParams(location.search).get('page') === 'stores') void import('./stores-bench');
else void import('./list-bench');
