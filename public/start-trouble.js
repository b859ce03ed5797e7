// Says under the logo that the app can't start. Browsers too old for the app must be able to run this.
(function () {
  var patience = 10000;
  var isTooOld = 'Aplikacja nie może się tu uruchomić. Zaktualizuj przeglądarkę lub system urządzenia.';
  var isMissing = 'Nie udało się wczytać aplikacji. Sprawdź połączenie i otwórz ją ponownie.';

  function tell(text) {
    var splash = document.querySelector('.qv-splash:not(.is-loaded)');
    if (!splash || splash.querySelector('p')) return;
    var words = document.createElement('p');
    words.setAttribute('role', 'alert');
    words.textContent = text;
    splash.appendChild(words);
  }
  // Most errors don't keep the app from starting.
  function tellSoon(text) {
    setTimeout(function () {
      tell(text);
    }, patience);
  }

  if (!('noModule' in document.createElement('script'))) tell(isTooOld);
  addEventListener(
    'error',
    function (event) {
      if (event.error instanceof SyntaxError) tell(isTooOld);
      else if (event.error) tellSoon(isTooOld);
      else if (event.target.tagName === 'SCRIPT') tellSoon(isMissing);
    },
    true,
  );
  addEventListener('unhandledrejection', function () {
    tellSoon(isTooOld);
  });
})();
