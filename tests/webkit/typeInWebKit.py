"""Types into notes in WebKit and prints what they contain afterwards. Started by typing.ts."""

import json
import sys

import gi

gi.require_version('Gdk', '3.0')
gi.require_version('Gtk', '3.0')
gi.require_version('WebKit2', '4.1')
from gi.repository import Gdk, GLib, Gtk, WebKit2

IPHONE = (
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 '
    '(KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1'
)
# iPhones insert a paragraph for Enter, but this version of WebKit inserts a line break.
PAGE_SCRIPT = """
  window.ReactNativeWebView = { postMessage() {} }
  addEventListener('keypress', (event) => {
    if (event.key !== 'Enter' || event.defaultPrevented) return
    event.preventDefault()
    document.execCommand('insertParagraph')
  })
  const seen = new Set()
  const faults = []
  for (const type of ['compositionupdate', 'compositionend', 'keyup'])
    addEventListener(type, () => seen.add(type), { capture: true })
  addEventListener('error', ({ message }) => faults.push(message))
  // The editor reads some changes of the page only before the next frame.
  const frame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  window.isFocused = async () => {
    await frame()
    return document.hasFocus() && document.activeElement.isContentEditable
  }
  window.waitFor = async (type) => {
    for (let frames = 0; frames < 60 && !seen.has(type); frames++) await frame()
    if (!seen.delete(type)) faults.push(`no "${type}"`)
  }
  // The caret is shown as "|".
  window.readNote = () => {
    const { doc, selection } = document.activeElement.cmTile.root.view.state
    const text = doc.sliceString(0, selection.main.head) + '|' + doc.sliceString(selection.main.head)
    return [text, ...faults.splice(0).map((fault) => `(${fault})`)].join(' ')
  }
"""

KEYS = {'<Enter>': Gdk.KEY_Return, '<Backspace>': Gdk.KEY_BackSpace, '<Left>': Gdk.KEY_Left}


class InputMethod(WebKit2.InputMethodContext):
    __gtype_name__ = 'InputMethod'
    text = ''
    is_connected = False

    def do_notify_focus_in(self):
        self.is_connected = True

    def do_get_preedit(self):
        return self.text, None, len(self.text)

    def do_filter_key_event(self, _event):
        return False

    def show(self, text):
        if not self.text:
            self.emit('preedit-started')
        self.text = text
        self.emit('preedit-changed')

    def finish(self):
        text, self.text = self.text, ''
        self.emit('committed', text)
        self.emit('preedit-changed')
        self.emit('preedit-finished')


def press(key):
    display = Gdk.Display.get_default()
    _, codes = Gdk.Keymap.get_for_display(display).get_entries_for_keyval(KEYS[key])
    for kind in (Gdk.EventType.KEY_PRESS, Gdk.EventType.KEY_RELEASE):
        event = Gdk.Event.new(kind)
        event.key.window = view.get_window()
        event.key.keyval = KEYS[key]
        event.key.hardware_keycode = codes[0].keycode
        event.set_device(display.get_default_seat().get_keyboard())
        view.event(event)


def send(number, message):
    envelope = json.dumps({'sessionId': str(number), 'message': message})
    return f'window.receiveFromApp({json.dumps(envelope)})'


def type_into(notes):
    """Yields scripts to run in the page. Types the next letter only once the page has handled the last one."""
    for number, note in enumerate(notes):
        for message in note['messages']:
            yield send(number, message)
        while (yield 'return isFocused()') != 'true' or not input_method.is_connected:
            window.get_window().focus(0)
            view.grab_focus()
        for typed in note['typed']:
            if typed in KEYS:
                press(typed)
                yield "await waitFor('keyup')"
            else:
                for end in range(1, len(typed) + 1):
                    input_method.show(typed[:end])
                    # The app can send something before the editor has read the letter from the page.
                    yield send(number, {'type': 'read-only', 'readOnly': False})
                    yield "await waitFor('compositionupdate')"
                input_method.finish()
                yield "await waitFor('compositionend')"
        print(json.dumps((yield 'return readNote()')), flush=True)


def run(scripts, result=None):
    try:
        script = scripts.send(result)
    except StopIteration:
        Gtk.main_quit()
        return

    def finish(_, task):
        try:
            result = view.call_async_javascript_function_finish(task)
        except GLib.Error as error:
            sys.exit(error.message)
        run(scripts, result.to_string())

    view.call_async_javascript_function(script, -1, None, None, None, None, finish)


page, notes = json.load(sys.stdin)
scripts = WebKit2.UserContentManager()
scripts.add_script(
    WebKit2.UserScript(
        PAGE_SCRIPT,
        WebKit2.UserContentInjectedFrames.TOP_FRAME,
        WebKit2.UserScriptInjectionTime.START,
    )
)
view = WebKit2.WebView.new_with_user_content_manager(scripts)
view.get_settings().set_user_agent(IPHONE)
input_method = InputMethod()
view.set_input_method_context(input_method)
window = Gtk.Window(default_width=393, default_height=852)
window.add(view)
window.show_all()
view.connect(
    'load-changed',
    lambda _, event: event == WebKit2.LoadEvent.FINISHED and run(type_into(notes)),
)
view.load_html(page, 'http://localhost/')
GLib.timeout_add_seconds(60, sys.exit, 'Typing in WebKit took more than a minute.')
Gtk.main()
