// Says under the logo that the app can't start. Browsers too old for the app must be able to run this.
(function () {
  var patience = 10000;
  var isTooOld = 'Aplikacja nie może się tu uruchomić. Zaktualizuj przeglądarkę lub system urządzenia.';
  var isMissing = 'Nie udało się wczytać aplikacji. Sprawdź połączenie i otwórz ją ponownie.';

  // Displays and terminals try again by themselves: a shop's customers can't open the app anew there, and a screen on
  // the wall has nobody at all.
  var isDisplay =
    document.documentElement.getAttribute('data-device') === 'tv' || /\/top-display\b/.test(location.pathname);
  var isTerminal = 'TerminalSerialNumber' in window;

  function findSplash() {
    return document.querySelector('.qv-splash:not(.is-loaded)');
  }
  function tell(text) {
    var splash = findSplash();
    if (!splash || splash.querySelector('p')) return;
    var words = document.createElement('p');
    words.setAttribute('role', 'alert');
    words.textContent = text;
    splash.appendChild(words);
  }
  // Waits before it shows an error's text: most errors don't keep the app from starting.
  function tellSoon(text) {
    setTimeout(function () {
      tell(text);
    }, patience);
  }

  function tryAgain() {
    var splash = findSplash();
    // A display reloads even without an error's text: its first page may fail and show none.
    if (!splash || !(isDisplay || splash.querySelector('p'))) return;
    var page = new XMLHttpRequest();
    page.onload = function () {
      if (page.status === 200) location.reload();
    };
    page.open('GET', location.href);
    page.send();
  }
  if (isDisplay || isTerminal) setInterval(tryAgain, 30000);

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
  addEventListener('unhandledrejection', function (event) {
    // A rejection that speaks of a module: a part of the app that is loaded later is missing.
    tellSoon(/module/i.test(event.reason) ? isMissing : isTooOld);
  });
})();
