/*
 * Checks the controls with which a user chooses: toggle button, radio button and list box. The
 * question that runs through the tests is who owns the value. The control reports a choice through
 * its callback, and what it shows afterwards depends on what the owner passes back, except that
 * the toggle and the list box also keep a choice of their own until the owner sends a new one.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { show } from '@/renderer/testing/show'
import JexButton from './JexButton.vue'
import RadioButton from './RadioButton.vue'
import WnxSelect from './WnxSelect.vue'

test('a toggle flips with each click until its owner says otherwise; a plain button stays as it is', async () => {
  const active = ref(true)
  const onClick = vi.fn()
  show(() => [
    h(JexButton, { toggle: true, active: active.value, onClick }, () => 'Tous'),
    h(JexButton, { active: true, onClick }, () => 'Lancer'),
    h(JexButton, { disabled: true, onClick }, () => 'Bloqué'),
  ])
  const chip = page.getByRole('button', { name: 'Tous' })
  await expect.element(chip).toHaveAttribute('aria-pressed', 'true')
  expect(chip.element().querySelector('.icon-checkbox_tick')).not.toBeNull()

  await userEvent.click(chip)
  await userEvent.keyboard(' ')
  await userEvent.keyboard('{Enter}')
  // The owner never changes `active` here, so the button counts on its own: from true to false, to
  // true, to false.
  expect(onClick.mock.calls).toEqual([[false], [true], [false]])
  expect(chip.element().querySelector('.icon-checkbox_tick')).toBeNull()

  active.value = false
  // The button has itself arrived at false, while the owner still says true. Setting true again
  // would be no change, so false has to be rendered first for the second value to be noticed.
  await nextTick()
  active.value = true
  await expect.element(chip).toHaveClass('active')

  onClick.mockClear()
  const plain = page.getByRole('button', { name: 'Lancer' })
  await userEvent.click(plain)
  await userEvent.click(plain)
  // Without `toggle` the button reports the same state each time and keeps its look.
  expect(onClick.mock.calls).toEqual([[true], [true]])
  await expect.element(plain).toHaveClass('active')

  ;(page.getByRole('button', { name: 'Bloqué' }).element() as HTMLElement).click()
  // The disabled button shares this callback, so a count that stays at two means that its click
  // was dropped.
  expect(onClick).toHaveBeenCalledTimes(2)
})

test('radio buttons of one model are one group, whatever their names', async () => {
  const chosen = ref<string | number>('1')
  const onChange = vi.fn((value: string | number) => (chosen.value = value))
  // Three different names mean that the browser sees no group. Only the shared model can uncheck
  // the others.
  show(() =>
    [1, 2, '1'].map((value, index) =>
      h(RadioButton<string | number>, {
        id: `r${index}`,
        name: `n${index}`,
        label: `${typeof value} ${value}`,
        value,
        modelValue: chosen.value,
        onChange,
      }),
    ),
  )
  const checked = () =>
    [...document.querySelectorAll<HTMLInputElement>('input')].flatMap(({ checked }, index) =>
      checked ? [index] : [],
    )
  // Values are compared with their type, so only the third button, the text, is checked.
  expect(checked(), 'the number 1 is not the text "1"').toEqual([2])

  await userEvent.click(page.getByText('number 2'))
  // Clicking the chosen button again changes nothing and must not be reported.
  await userEvent.click(page.getByText('number 2'))
  expect(onChange.mock.calls).toEqual([[2]])
  expect(checked()).toEqual([1])
})

test('a choice that its owner refuses does not show, and the one before stays', async () => {
  const onChange = vi.fn()
  show(() =>
    ['sd', 'hd', 'max'].map((value) =>
      h(RadioButton<string>, {
        ...{ id: value, label: value, name: value === 'max' ? 'other' : 'quality' },
        ...{ value, modelValue: 'sd', onChange },
      }),
    ),
  )
  // "hd" shares its name with "sd", so the browser unchecks "sd" by itself and it has to be
  // checked again. "max" has another name, so there the refused button must be unchecked instead.
  for (const refused of ['hd', 'max']) {
    await userEvent.click(page.getByText(refused))
    expect(onChange).toHaveBeenLastCalledWith(refused)
    expect(document.querySelectorAll('input:checked')).toEqual(document.querySelectorAll('#sd'))
  }
})

test('what is disabled has a grey border, checked or not', () => {
  const root = show(() =>
    [false, true].flatMap((checked) => [
      h('input', { type: 'checkbox', class: 'checkbox', checked, disabled: true }),
      h(RadioButton<boolean>, { modelValue: true, value: checked, disabled: true }),
    ]),
  )
  const borders = [...root.querySelectorAll('input')].map((input) => getComputedStyle(input).borderColor)
  // A set keeps equal colours once, so a single entry means that all four inputs agree.
  expect(new Set(borders)).toEqual(new Set(['rgb(163, 155, 146)']))
})

/**
 * Without `chosen` no option is selected.
 */
const seasons = (chosen?: number, count = 3) =>
  Array.from({ length: count }, (_, index) => ({
    label: `Saison ${index + 1}`,
    value: index + 1,
    selected: index + 1 === chosen,
  }))

test('the list box is worked with the keyboard alone', async () => {
  const options = ref(seasons(2))
  const onChange = vi.fn()
  show(() => [h(WnxSelect<number>, { options: options.value, onChange }), h('button', 'Ailleurs')])
  // The name is empty while nothing is chosen; the pattern allows for that and leaves out the
  // button "Ailleurs".
  const button = page.getByRole('button', { name: /Saison|^$/ })
  const focused = () => document.activeElement?.textContent?.trim()

  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('option', { selected: true })).toHaveFocus()
  expect(focused()).toBe('Saison 2')

  // From "Saison 2" down to 3, then round to 1; the next key goes up from 1 round to 3.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}')
  expect(focused(), 'from the last to the first').toBe('Saison 1')
  await userEvent.keyboard('{ArrowUp}')
  expect(focused()).toBe('Saison 3')

  await userEvent.keyboard('{Enter}')
  expect(onChange.mock.calls).toEqual([[3]])
  await expect.element(button).toHaveTextContent('Saison 3')
  await expect.element(button).toHaveFocus()
  await expect.element(button).toHaveAttribute('aria-expanded', 'false')

  await userEvent.keyboard('{Enter}')
  // The button shows the same text, so the last match is the option in the list.
  await expect.element(page.getByText('Saison 3').last()).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(button).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Saison 3').last()).toHaveFocus()
  // Tab leaves the whole list box, not just the option, and closes the list without choosing.
  await userEvent.tab()
  expect(focused()).toBe('Ailleurs')
  await expect.element(button).toHaveAttribute('aria-expanded', 'false')
  expect(onChange).toHaveBeenCalledOnce()

  // A new list brings its own selection, which replaces the "Saison 3" that the user chose.
  options.value = seasons(1)
  await expect.element(button).toHaveTextContent('Saison 1')
})

test('the list box closes with a click elsewhere, and offers no list for a single option', async () => {
  const options = ref(seasons(undefined, 9))
  const onChange = vi.fn()
  show(() => [h(WnxSelect<number>, { options: options.value, onChange }), h('p', 'Ailleurs')])
  const button = page.getByRole('button')
  await expect.element(button).toHaveTextContent('')

  await userEvent.click(button)
  // Nine options of 44 pixels would take 396; the list stops at six rows, 264, and the rest is
  // scrolled to.
  expect(page.getByRole('listbox').element().clientHeight).toBe(6 * 44)
  await expect.element(button).toHaveFocus()
  await userEvent.click(page.getByText('Ailleurs'))
  expect(page.getByRole('listbox').query()).toBeNull()

  options.value = seasons(1, 1)
  await expect.element(button).toHaveTextContent('Saison 1')
  await userEvent.click(button)
  // With one option there is nothing to choose, so both the list and the arrow are missing.
  expect(document.querySelector('[role=listbox], .icon-arrow_down')).toBeNull()
  // Closing the list or receiving new options is not a choice and reports nothing.
  expect(onChange).not.toHaveBeenCalled()
})
