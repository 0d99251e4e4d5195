import { fireEvent, renderHook, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { TextInput } from 'react-native';

import { renderInApp } from '@/testing/render';

import { TabSelector } from '../screen/TabSelector';
import { ChoicesField } from './ChoicesField';
import { DropdownField } from './DropdownField';
import { EditableRow } from './EditableRow';
import { FormField } from './FormField';
import { useLeaveGuard } from '../forms/useLeaveGuard';
import { PasswordField } from './PasswordField';
import { RecipientList } from './RecipientList';
import { SegmentedControl } from './SegmentedControl';
import { useFieldErrors } from './useFieldErrors';
import { useFocusOnOpen } from './useFocusOnOpen';

jest.mock('../forms/useLeaveGuard', () => ({ useLeaveGuard: jest.fn() }));

const onChange = jest.fn();
beforeEach(() => jest.clearAllMocks());

describe('EditableRow', () => {
  test.each([
    ['a value', '(555) 014', '(555) 014'],
    ['blanks', '   ', 'Tap to edit'],
    ['nothing', null, 'Tap to edit'],
  ])('shows %s', async (_name, value, shown) => {
    await renderInApp(<EditableRow label="Phone" value={value} onPress={onChange} />);
    fireEvent.press(screen.getByText(shown));
    expect(onChange).toHaveBeenCalledTimes(1);
  });

  test('takes no taps while disabled', async () => {
    await renderInApp(<EditableRow label="Phone" value="1" disabled onPress={onChange} />);
    fireEvent.press(screen.getByText('1'));
    expect(onChange).not.toHaveBeenCalled();
  });
});

test('SegmentedControl withdraws the choice at a second tap', async () => {
  function Consent() {
    const [value, setValue] = useState('');
    const change = (option: string) => {
      onChange(option);
      setValue(option);
    };
    const options = ['yes', 'no'];
    return (
      <SegmentedControl
        label="Consent"
        options={options}
        displayLabels={['Given']}
        value={value}
        onChange={change}
      />
    );
  }
  await renderInApp(<Consent />);
  fireEvent.press(screen.getByText('Given'));
  expect(screen.getByRole('radio', { name: 'Given' })).toBeChecked();
  fireEvent.press(screen.getByText('Given'));
  expect(onChange.mock.calls).toEqual([['yes'], ['']]);
  expect(screen.queryByText('no')).toBeNull();
});

describe('DropdownField', () => {
  const options = [
    { value: 'emt', label: 'EMT' },
    { value: 'rn', label: 'Registered nurse' },
  ];

  test('reports what is chosen, also when it is so already, and closes', async () => {
    await renderInApp(<DropdownField label="Role" options={options} value="rn" onValueChange={onChange} />);
    for (const choice of ['EMT', 'Registered nurse']) {
      fireEvent.press(screen.getByRole('button', { name: 'Role, Registered nurse' }));
      fireEvent.press(screen.getByRole('radio', { name: choice }));
      expect(screen.queryByText('EMT')).toBeNull();
    }
    expect(onChange.mock.calls).toEqual([['emt'], ['rn']]);
  });

  test('closes without a choice, and shows its placeholder for a value that it does not know', async () => {
    await renderInApp(<DropdownField label="Role" options={options} value="gone" onValueChange={onChange} />);
    fireEvent.press(screen.getByText('Choose an option...'));
    fireEvent(screen.getByTestId('dimmed-layer'), 'responderRelease');
    expect(screen.queryByText('EMT')).toBeNull();
    expect(onChange).not.toHaveBeenCalled();
  });

  test('does not open while disabled', async () => {
    await renderInApp(<DropdownField label="Role" options={options} disabled onValueChange={onChange} />);
    fireEvent.press(screen.getByText('Choose an option...'));
    expect(screen.queryByText('EMT')).toBeNull();
  });
});

test('FormField lets the caller decide whether it can be edited', async () => {
  await renderInApp(
    <>
      <FormField label="Name" disabled onChangeText={onChange} />
      <FormField label="Division" disabled editable onChangeText={onChange} />
    </>,
  );
  fireEvent.changeText(screen.getByLabelText('Name'), 'Dana');
  fireEvent.changeText(screen.getByLabelText('Division'), 'North');
  expect(onChange.mock.calls).toEqual([['North']]);
});

test('a text that is longer than its field may be stays whole, as Android cuts what exceeds the limit', async () => {
  await renderInApp(
    <>
      <FormField label="Name" maxLength={10} value="Dana" />
      <FormField label="Notes" maxLength={10} value="Meet at gate 4" />
    </>,
  );
  expect(screen.getByLabelText('Name')).toHaveProp('maxLength', 10);
  expect(screen.getByLabelText('Notes')).toHaveProp('maxLength', 14);
});

test('the phone fills in a saved password, but nothing where a field says nothing of its content', async () => {
  await renderInApp(
    <>
      <PasswordField label="Password" />
      <FormField label="Billing address" />
    </>,
  );
  expect(screen.getByLabelText('Password')).toHaveProp('autoComplete', 'current-password');
  expect(screen.getByLabelText('Billing address')).toHaveProp('autoComplete', 'off');
});

describe('TabSelector', () => {
  const tabs = ['Open', 'Past', 'Mine'].map((label) => ({ key: label, label }));
  const place = (name: string, x: number) =>
    fireEvent(screen.getByRole('tab', { name }), 'layout', {
      nativeEvent: { layout: { x, y: 0, width: 100, height: 48 } },
    });

  test('underlines the active tab once every tab has its place', async () => {
    await renderInApp(<TabSelector tabs={tabs.slice(0, 2)} activeTab="Past" onTabPress={onChange} />);
    place('Open', 0);
    expect(screen.queryByTestId('underline')).toBeNull();
    place('Past', 100);
    expect(screen.getByTestId('underline')).toHaveStyle({ left: 108, width: 84 });

    fireEvent.press(screen.getByRole('tab', { name: 'Past' }));
    expect(onChange).toHaveBeenCalledWith('Past');

    screen.rerender(<TabSelector tabs={tabs} activeTab="Past" onTabPress={onChange} />);
    expect(screen.queryByTestId('underline')).toBeNull();
  });
});

test('several options are chosen in one go, and reported in the order of choosing', async () => {
  const options = ['Fri', 'Sat', 'Sun'].map((day) => ({ value: day, label: day }));
  function Days() {
    const [days, setDays] = useState(['Sun']);
    onChange(days);
    return <ChoicesField label="Days" options={options} values={days} onValuesChange={setDays} />;
  }
  await renderInApp(<Days />);
  fireEvent.press(screen.getByRole('button', { name: 'Days, Sun' }));
  for (const name of ['Sat', 'Fri', 'Sun']) fireEvent.press(screen.getByRole('checkbox', { name }));
  expect(screen.getByRole('checkbox', { name: 'Sun' })).not.toBeChecked();
  fireEvent.press(screen.getByRole('button', { name: 'Done (2)' }));
  screen.getByRole('button', { name: 'Days, Fri, Sat' });
  expect(onChange).toHaveBeenLastCalledWith(['Sat', 'Fri']);
});

test('what is wrong is told from the first try to save until it is right', async () => {
  const save = jest.fn();
  function Form() {
    const [name, setName] = useState('');
    const fields = useFieldErrors({ name: !name && 'Enter a name.', phone: null });
    return (
      <>
        <FormField label="Name" value={name} onChangeText={setName} {...fields.of('name')} />
        <EditableRow label="Phone" onPress={() => {}} {...fields.of('phone')} />
        <EditableRow label="Save" onPress={() => fields.areFine() && save()} />
      </>
    );
  }
  await renderInApp(<Form />);
  const press = () => fireEvent.press(screen.getByText('Save'));
  expect(screen.queryByText('Enter a name.')).toBeNull();
  press();
  screen.getByText('Enter a name.');
  expect(save).not.toHaveBeenCalled();
  fireEvent.changeText(screen.getByLabelText('Name'), 'Dana');
  expect(screen.queryByText('Enter a name.')).toBeNull();
  press();
  expect(save).toHaveBeenCalledTimes(1);
});

test('RecipientList adds an address once, and nothing that is none', async () => {
  function Recipients() {
    const [value, setValue] = useState(['ops@fair.test']);
    return <RecipientList value={value} onChange={setValue} />;
  }
  await renderInApp(<Recipients />);
  const field = screen.getByLabelText('Email address');
  const add = (text: string) => {
    fireEvent.changeText(field, text);
    fireEvent(field, 'submitEditing');
  };
  add('nobody');
  expect(field).toHaveProp('value', 'nobody');
  // The text isn't on the list yet: whoever leaves the screen now would lose it.
  expect(useLeaveGuard).toHaveBeenLastCalledWith(true, expect.anything());
  add(' ops@fair.test ');
  add('gate@fair.test');
  expect(field).toHaveProp('value', '');
  expect(screen.getAllByRole('button', { name: /^Remove/ })).toHaveLength(2);
  fireEvent.press(screen.getByRole('button', { name: 'Remove ops@fair.test' }));
  expect(screen.queryByText('ops@fair.test')).toBeNull();
});

test('a field that takes the keyboard as its screen opens leaves it to one that somebody has gone to by then', () => {
  jest.useFakeTimers();
  const focused = jest.spyOn(TextInput.State, 'currentlyFocusedInput');
  const focus = jest.fn();
  const open = () => {
    renderHook(useFocusOnOpen).result.current.current = { focus } as unknown as TextInput;
  };
  const [below, phone] = [{}, {}] as TextInput[];
  focused.mockReturnValue(below as never);
  open();
  focused.mockReturnValue(phone as never);
  jest.advanceTimersByTime(2_000);
  expect(focus).not.toHaveBeenCalled();
  // A field on the screen below that has the focus doesn't count.
  open();
  jest.advanceTimersByTime(2_000);
  expect(focus).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});
