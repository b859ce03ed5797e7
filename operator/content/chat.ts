import type { Service } from '../server-context.ts';

/** Stand-in for the live chat's script. It greets the player and thanks him for each message. */
export const chat: Service = {
  base: '/site',
  register(app) {
    app.get('/chat.js', (_request, reply) => reply.type('text/javascript; charset=utf-8').send(script));
  },
};

const script = String.raw`(() => {
  // A real chat's script learns its host from its own address like this.
  new URL(document.getElementById('la_x2s6df8d').src);
  let box;
  const make = (parent, tag, text, style) => {
    const element = document.createElement(tag);
    element.textContent = text;
    element.style.cssText = style;
    return parent.appendChild(element);
  };
  const close = () => { box?.remove(); box = undefined; };
  const key = 'border:0;border-radius:8px;min-height:44px;padding:0 14px;font:inherit;font-weight:680;';
  const open = () => {
    close();
    box = make(document.body, 'section', '', 'position:fixed;z-index:55;right:8px;bottom:58px;left:8px;max-width:380px;margin-left:' + (innerWidth < 1024 ? 'auto' : 0) + ';border-radius:12px;overflow:hidden;background:#fff;color:#10172B;box-shadow:0 8px 40px rgb(11 16 32 / 28%);font-size:15px');
    box.setAttribute('role', 'dialog');
    box.setAttribute('aria-label', 'Czat');
    const head = make(box, 'header', '', 'display:flex;align-items:center;padding:4px 4px 4px 16px;background:#10172B;color:#fff');
    make(head, 'b', 'Czat z konsultantem', 'flex:1');
    const leave = make(head, 'button', '×', key + 'background:none;color:#fff;font-size:22px');
    leave.setAttribute('aria-label', 'Zamknij czat');
    leave.onclick = close;
    const talk = make(box, 'div', '', 'display:grid;gap:8px;max-height:40vh;overflow-y:auto;padding:16px');
    const say = (text, own) => make(talk, 'p', text, 'justify-self:' + (own ? 'end' : 'start') + ';padding:8px 12px;border-radius:12px;background:' + (own ? '#E8EBFD' : '#EFEDE7')).scrollIntoView({ block: 'nearest' });
    say('Dzień dobry! W czym możemy pomóc?');
    const line = make(box, 'div', '', 'display:flex;gap:8px;padding:0 12px 12px');
    const field = make(line, 'input', '', 'flex:1;min-width:0;min-height:44px;padding:0 12px;border:1px solid #7D8393;border-radius:8px;font:inherit');
    field.setAttribute('aria-label', 'Wiadomość');
    const send = () => {
      const text = field.value.trim();
      if (!text) return;
      field.value = '';
      say(text, true);
      setTimeout(() => say('Dziękujemy. Konsultant odpowie za chwilę.'), 600);
    };
    make(line, 'button', 'Wyślij', key + 'background:#1F37D6;color:#fff').onclick = send;
    field.onkeydown = (event) => { if (event.key === 'Enter') send(); };
  };
  globalThis.LiveAgent = {
    // The app closes an earlier chat right after this call, so the new one opens only then.
    createButton: () => ({ onClick: () => setTimeout(open) }),
    instance: { isMobileBrowser: false, closeOpenedWidget: close },
  };
})();`;
