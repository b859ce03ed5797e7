// Loads the app's font ahead: while one of its two files is on its way no text shows, not even odds. Links in the
// page's head would slow the app's script down, and that script itself would ask for the files too late.
document.fonts?.load('1em "Archivo Variable"', 'aż').catch(() => undefined);
