/*
 * Turns Markdown into native views. The lexer splits the source into block tokens, Blocks stacks
 * them, and Block picks a view for each by its type. Lists and quotes go back into Blocks with the
 * tokens they hold, while headings, paragraphs and table cells pass theirs to Inline. The Depth
 * context counts the levels on the way down, and both Blocks and Inline stop at their limit by
 * showing raw source.
 */
import { lexer, type Token, type Tokens } from 'marked';
import { useContext, useMemo, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';

import { whileSeen } from '@/lib/whileSeen';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { Text, type TextProps } from '../basics/Text';
import { useColor } from '../basics/useColor';
import { DEEPEST, Depth } from './depth';
import { CODE, Inline } from './Inline';

interface MarkdownBodyProps {
  source: string;
}

/** A text with headings, lists, tables and links. HTML in it shows as it was typed: none of it is ever run. */
export function MarkdownBody({ source }: MarkdownBodyProps) {
  // Lexing is repeated only when the source changes, not on each render.
  return <Blocks tokens={useMemo(() => read(source), [source])} />;
}

/** A text that is nested too deeply for the lexer shows as it was typed. */
function read(source: string): Token[] {
  try {
    return lexer(source);
  } catch {
    // The one token has no inner tokens, so Block prints its text as it is and Inline is not
    // involved.
    return [{ type: 'text', raw: source, text: source }];
  }
}

function Blocks({ tokens, isTight }: { tokens: Token[]; isTight?: boolean }) {
  const depth = useContext(Depth);
  // The outermost Blocks reads 0 and every quote or list item inside adds one, so depths 0 to 10
  // are drawn and 11 becomes a single text. Joining the raw parts keeps the marks of the levels
  // that are not drawn, so no words get lost.
  if (depth > DEEPEST) return <Text {...PROSE}>{tokens.map(({ raw }) => raw).join('')}</Text>;
  return (
    <Depth value={depth + 1}>
      <Column gap={isTight ? 'xs' : 12}>
        {tokens.map((token, index) => (
          <Block key={index} token={token as MarkdownToken} />
        ))}
      </Column>
    </Depth>
  );
}

/** The tokens that the lexer makes. Its own type also allows those of extensions. */
type MarkdownToken =
  | Tokens.Heading
  | Tokens.Paragraph
  | Tokens.Text
  | Tokens.HTML
  | Tokens.List
  | Tokens.Code
  | Tokens.Blockquote
  | Tokens.Table
  | Tokens.Hr
  | Tokens.Space
  | Tokens.Def
  | Tokens.Checkbox;

/**
 * Indexed by the heading's level minus one. Levels past the third share the last look: level 5
 * gives min(5, 3) - 1 = 2.
 */
const HEADINGS: Partial<TextProps>[] = [
  { size: 'headline', weight: 'bold', style: { lineHeight: 28 } },
  { size: 'heading', weight: 'bold', style: { lineHeight: 24 } },
  { weight: 'semiBold', style: { fontSize: 16, lineHeight: 22 } },
];
/**
 * List markers use this line height too, so that they stand level with the first line of their
 * item.
 */
const PROSE: TextProps = { style: { lineHeight: 22 } };
/** Gives the short numbers of a list the same width, so that the texts beside them are aligned. */
const NUMBER = { minWidth: 20 };

function Block({ token }: { token: MarkdownToken }) {
  switch (token.type) {
    case 'heading':
      return (
        <Text heading={2} color="textHeading" {...HEADINGS[Math.min(token.depth, HEADINGS.length) - 1]}>
          <Inline tokens={token.tokens} />
        </Text>
      );
    case 'paragraph':
    case 'text':
      // A paragraph has inner tokens. The text token that `read` makes when lexing fails has none.
      return <Text {...PROSE}>{token.tokens ? <Inline tokens={token.tokens} /> : token.text}</Text>;
    case 'html':
      // The markup is handed to Text as a plain string, so tags appear as characters. Trimming
      // removes the line breaks that the lexer leaves at its end.
      return <Text {...PROSE}>{token.text.trim()}</Text>;
    case 'list':
      return <List list={token} />;
    case 'code':
      return <CodeBlock code={token} />;
    case 'blockquote':
      return <Quote tokens={token.tokens} />;
    case 'table':
      return <Table table={token} />;
    case 'hr':
      return <Divider inset={0} />;
    // Blank space and link definitions have nothing to draw. A checkbox token is skipped too, as
    // List draws the box itself.
    default:
      return null;
  }
}

/**
 * A task's box takes precedence over a number, and a number over a bullet. Numbers count on from
 * the list's own start: with start 3, the second item shows "4.". Each item's content goes through
 * Blocks, which is how lists within lists and their depth are handled.
 */
function List({ list: { ordered, start, items } }: { list: Tokens.List }) {
  return (
    <Column gap="xs">
      {items.map((item, index) => (
        <Row key={index} gap="sm" align="start">
          <Text color="textSecondary" style={[PROSE.style, ordered && NUMBER]}>
            {item.task ? (item.checked ? '☑' : '☐') : ordered ? `${Number(start) + index}.` : '•'}
          </Text>
          <View style={{ flex: 1 }}>
            <Blocks isTight tokens={item.tokens} />
          </View>
        </Row>
      ))}
    </Column>
  );
}

function CodeBlock({ code: { text, codeBlockStyle } }: { code: Tokens.Code }) {
  // The lexer marks only indented code with a style, so code without that mark counts as fenced
  // and gets a border.
  const isFenced = codeBlockStyle !== 'indented';
  return (
    <Column background="surface" border={isFenced && 'divider'} radius="sm" pad={12}>
      <Text selectable style={CODE}>
        {text}
      </Text>
    </Column>
  );
}

/**
 * Content returns to Blocks, so a quote may hold lists, tables or further quotes, each level
 * adding one to the depth.
 */
function Quote({ tokens }: { tokens: Token[] }) {
  const borderLeftColor = useColor('accent');
  return (
    <Column background="surface" radius="sm" pad={12} style={{ borderLeftWidth: 3, borderLeftColor }}>
      <Blocks tokens={tokens} />
    </Column>
  );
}

/**
 * The least width of a table's column, in which most words stay whole. A table that is wider than the screen can be scrolled
 * sideways.
 */
const LEAST_COLUMN = 88;

function Table({ table: { header, rows } }: { table: Tokens.Table }) {
  const borderTopColor = useColor('divider');
  const { fontScale } = useWindowDimensions();
  // Zero until the first layout is reported, so the least width applies until then.
  const [room, setRoom] = useState(0);
  // The table fills the room it has unless its columns need more. Four columns at font scale 1
  // need 4 * 88 = 352: in a room of 400 the table is 400 wide, in one of 320 it is 352 and
  // scrolls. At scale 1.5 they need 528. A scale below 1 does not narrow them.
  const width = Math.max(room, header.length * LEAST_COLUMN * Math.max(1, fontScale));
  return (
    <Column border="divider" radius="sm" style={{ overflow: 'hidden' }}>
      <ScrollView horizontal onLayout={whileSeen((seen) => setRoom(seen.width))}>
        <Column style={{ width }}>
          <Row align="stretch" background="surface">
            {header.map((cell, index) => (
              <Cell key={index} cell={cell} weight="semiBold" color="textHeading" />
            ))}
          </Row>
          {rows.map((row, index) => (
            <Row
              key={index}
              align="stretch"
              style={{ borderTopWidth: StyleSheet.hairlineWidth, borderTopColor }}
            >
              {row.map((cell, column) => (
                <Cell key={column} cell={cell} />
              ))}
            </Row>
          ))}
        </Column>
      </ScrollView>
    </Column>
  );
}

/**
 * Header and body cells share this, and equal flex in rows of equal width is what keeps the
 * columns aligned, as nothing else ties the rows together. A column without an alignment has null,
 * which Text gets as undefined.
 */
function Cell({ cell, ...look }: { cell: Tokens.TableCell } & Pick<TextProps, 'weight' | 'color'>) {
  return (
    <View style={{ flex: 1, padding: spacing.sm }}>
      <Text align={cell.align ?? undefined} {...look} {...PROSE}>
        <Inline tokens={cell.tokens} />
      </Text>
    </View>
  );
}
