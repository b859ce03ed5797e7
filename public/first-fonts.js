// Loads the app's font ahead: while one of its two files is on its way no text shows, not even odds. Asked for in the
// page's head they would share the line with the app's script, and asked for by that script they would come too late.
document.fonts?.load('1em "Archivo Variable"', 'aż').catch(() => undefined);
