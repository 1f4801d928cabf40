/** The look of the shell's parts. */
import base from './base.css?inline'
import dialogs from './dialogs.css?inline'
import folderChooser from './folder-chooser.css?inline'
import menus from './menus.css?inline'
import variables from './variables.css?inline'

/** As a constructed sheet: the pages' security policy allows no style elements. */
export function createStyleSheet(): CSSStyleSheet {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync([variables, base, menus, dialogs, folderChooser].join('\n'))
  return sheet
}
