/*
 * Renders the editing form for a catalog product, with each input bound to one field of a shared
 * `Form<ProductEntry>` that the caller owns. Values come down from `form.values` and changes go
 * back through `form.set` or the props from `form.field`, so almost nothing is held here; the
 * exception is the color that is still being typed. Amounts and the inventory stay plain text in
 * this form, and `productForm.ts` checks and converts them. The form's values must exist before
 * anything here is rendered.
 */
import { useState } from 'react';

import { ALL_SIZES } from '@/api/uniforms/products';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { RemovableChip } from '@/components/basics/RemovableChip';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { ChoiceChip } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import type { Form } from '@/components/forms/useForm';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { RemoteImage } from '@/components/pictures/RemoteImage';
import { FormColumns } from '@/components/screen/Columns';
import { toggled } from '@/lib/toggled';
import { pickForForm } from '@/services/pictures/pickForForm';
import { radii } from '@/theme/tokens';

import type { ProductEntry } from './productForm';

interface ProductFieldsProps {
  form: Form<ProductEntry>;
}

/** All fields of a product in the catalog. */
export function ProductFieldsForm({ form }: ProductFieldsProps) {
  // The assertion means that a caller may render this form only once `form.values` is filled, for
  // example from `NEW_PRODUCT` or `entryOf`. Turning `hasSizes` off merely hides the chips:
  // `sizes` keeps its content, so turning it on again brings the earlier choice back, while
  // `fieldsOf` stores an empty list as long as it is off.
  const { isSold, isActive, hasSizes, sizes } = form.values!;
  const toggleSize = (size: string) => form.set('sizes', toggled(sizes, size));
  return (
    <FormFields isSaving={form.isSaving}>
      <Photo form={form} />
      <FormColumns>
        <FormField label="Title *" placeholder="e.g. Polo Shirt" maxLength={200} {...form.field('title')} />
        <FormField
          label="Item number"
          placeholder="SKU or item #"
          maxLength={100}
          {...form.field('itemNumber')}
        />
        <FormField
          label="Cost (internal)"
          placeholder="0.00"
          keyboardType="decimal-pad"
          {...form.field('cost')}
        />
        <FormField
          label="Price (staff-facing)"
          placeholder="0.00"
          keyboardType="decimal-pad"
          {...form.field('price')}
        />
      </FormColumns>
      <FormField
        label="Description"
        placeholder="Optional product description"
        multiline
        maxLength={5000}
        {...form.field('description')}
      />
      <RowGroup>
        <SwitchRow
          title="Sell to staff"
          subtitle="Show in storefront"
          value={isSold}
          onValueChange={(value) => form.set('isSold', value)}
        />
        <SwitchRow
          title="Active"
          subtitle="Visible in catalog"
          value={isActive}
          onValueChange={(value) => form.set('isActive', value)}
        />
        <SwitchRow
          title="Has sizes"
          value={hasSizes}
          onValueChange={(value) => form.set('hasSizes', value)}
        />
      </RowGroup>
      {hasSizes && (
        <Section title="Sizes">
          <Row wrap gap="sm">
            {ALL_SIZES.map((size) => (
              <ChoiceChip
                key={size}
                isOneOfMany
                isFilled
                color="primary"
                label={size}
                isChosen={sizes.includes(size)}
                onPress={() => toggleSize(size)}
              />
            ))}
          </Row>
        </Section>
      )}
      <Colors form={form} />
      <FormField
        label="Inventory qty (leave blank if not tracking)"
        placeholder="—"
        keyboardType="number-pad"
        {...form.field('inventory')}
      />
    </FormFields>
  );
}

/**
 * Width and height of the square frame, in layout units. The picture is requested with a 1:1
 * aspect, which matches it.
 */
const PHOTO_SIZE = 180;

/**
 * Shows the product's picture, or a placeholder of the same size, so that the form doesn't shift
 * when a picture is chosen. Pressing either one starts `pick`.
 */
function Photo({ form }: ProductFieldsProps) {
  const { photo } = form.values!;
  // A stored picture is already an address, while a newly picked one is an object that carries its
  // own `uri`. The check for a value comes first because `typeof null` is also 'object', and
  // reading `uri` from null would throw.
  const uri = photo && typeof photo === 'object' ? photo.uri : photo;
  const borderColor = useColor('inputBorder');
  const frame = { width: PHOTO_SIZE, height: PHOTO_SIZE, borderRadius: radii.md } as const;
  // Passes the form's key and its current changes along with the request, under the field name
  // 'photo', so the picker knows to which unfinished entry the picture belongs. `form.keptAs` is
  // asserted, so the form has to be one with such a key.
  async function pick() {
    const picked = await pickForForm({
      aspect: [1, 1],
      reason: 'Allow access to your photo library to upload a product image.',
      where: 'with the product that you were editing',
      draftKey: form.keptAs!,
      field: 'photo',
      entered: form.changes,
      isOverRecord: true,
    });
    // Without a result the form is left alone, so the earlier picture stays. A new one is only put
    // into the form here; the upload belongs to saving.
    if (picked) form.set('photo', picked);
  }
  return (
    <Row justify="center">
      <Touchable
        accessibilityLabel={uri ? 'Change photo' : 'Add Photo'}
        onPress={() => void pick()}
        style={[frame, { borderWidth: 1, borderColor, overflow: 'hidden' }]}
      >
        {uri ? (
          <RemoteImage uri={uri} style={frame} />
        ) : (
          <Column center gap="sm" background="card" style={frame}>
            <Icon name="camera-outline" size={36} color="iconSecondary" />
            <Text color="textSecondary">Add Photo</Text>
          </Column>
        )}
      </Touchable>
    </Row>
  );
}

/**
 * Edits the list of color names. Adding and removing each hand a new array to `form.set` and leave
 * the current one unmodified.
 */
function Colors({ form }: { form: Form<ProductEntry> }) {
  const { colors } = form.values!;
  // The typed text lives outside the form's values. A color that was typed but not added is
  // therefore not part of what `fieldsOf` stores.
  const [text, setText] = useState('');
  function add() {
    const color = text.trim();
    // Blank text and exact duplicates are ignored, and the text stays in the field. Names must be
    // unique because each one is the key of its chip and removal filters by name. The comparison
    // is case-sensitive: with "Navy" in the list, " Navy " is trimmed and refused, but "navy" is
    // added.
    if (!color || colors.includes(color)) return;
    form.set('colors', [...colors, color]);
    setText('');
  }
  return (
    <Column gap="sm">
      <FormField
        label="Colors"
        placeholder="e.g. Navy Blue"
        maxLength={50}
        value={text}
        onChangeText={setText}
        onSubmitEditing={add}
        returnKeyType="done"
        submitBehavior="submit"
        accessory={<IconButton icon="add" label="Add color" onPress={add} />}
      />
      <Row wrap gap="sm">
        {colors.map((color) => (
          <RemovableChip
            key={color}
            label={color}
            onRemove={() =>
              form.set(
                'colors',
                colors.filter((other) => other !== color),
              )
            }
          />
        ))}
      </Row>
    </Column>
  );
}
