#!/usr/bin/python3
"""What WebKitWebDriver opens: Safari's engine in a window of a phone's size, with an input method that pages tell
what to do: `webkit.messageHandlers.inputMethod.postMessage('compose wang')`, then `'commit 王'`. Its only option is
a script that runs before those of each page."""
import sys

import gi

for name, version in {'Gdk': '3.0', 'Gtk': '3.0', 'WebKit2': '4.1'}.items():
    gi.require_version(name, version)
from gi.repository import Gdk, Gtk, WebKit2

if '--check' in sys.argv:
    sys.exit()


class InputMethod(WebKit2.InputMethodContext):
    composed = ''

    def do_get_preedit(self):
        return self.composed, [], len(self.composed)

    def compose(self, letters):
        if not self.composed:
            self.emit('preedit-started')
        self.composed = letters
        self.emit('preedit-changed')

    def commit(self, word):
        self.composed = ''
        self.emit('committed', word)
        self.emit('preedit-finished')


def open_view(_session):
    view = WebKit2.WebView(web_context=context, is_controlled_by_automation=True)
    method = InputMethod()
    view.set_input_method_context(method)

    def paste(text):
        Gtk.Clipboard.get(Gdk.SELECTION_CLIPBOARD).set_text(text, -1)
        view.execute_editing_command('Paste')

    def hear(_pages, message):
        order, _, text = message.get_js_value().to_string().partition(' ')
        {'compose': method.compose, 'commit': method.commit, 'paste': paste}[order](text)

    pages = view.get_user_content_manager()
    pages.connect('script-message-received::inputMethod', hear)
    pages.register_script_message_handler('inputMethod')
    frames, at = WebKit2.UserContentInjectedFrames.TOP_FRAME, WebKit2.UserScriptInjectionTime.START
    pages.add_script(WebKit2.UserScript(sys.argv[1], frames, at))
    view.set_size_request(390, 844)
    window = Gtk.Window(decorated=False)
    window.add(view)
    window.show_all()
    view.grab_focus()
    return view


def begin(_context, session):
    browser = WebKit2.ApplicationInfo()
    browser.set_name('MiniBrowser')  # the driver asks for this one
    session.set_application_info(browser)
    session.connect('create-web-view', open_view)


Gtk.Settings.get_default().props.gtk_enable_animations = False
context = WebKit2.WebContext.new_ephemeral()
context.set_automation_allowed(True)
context.connect('automation-started', begin)
Gtk.main()
