/** The icons of sports by their names, for lists of many sports. The first odds need none of them. */
export function addSportIcons(): void {
  const sheet = document.createElement('link');
  sheet.rel = 'stylesheet';
  sheet.href = 'img/icons/sports.css';
  document.head.append(sheet);
}
