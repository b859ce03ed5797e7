// While one of these two files is on its way no text shows, not even odds. Pages opened from a file can't name them in
// their head instead.
document.fonts.load('1em "Archivo Variable"', 'aż').catch(() => undefined);
