import '../native/imitation';

document.addEventListener('deviceready', () => {
  document.querySelector('.qv-splash')?.classList.add('is-loaded');
});
