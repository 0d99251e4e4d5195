/*
 * Draws the inline tokens of marked as nested Text. Inline hands each token to Piece, and Piece
 * calls Inline again for tokens that hold others, until only plain words are left. Each Inline
 * raises the Depth context by one, the same count that the blocks around it raise, so the nesting
 * of both adds up.
 */
import type { Token, Tokens } from 'marked';
import { useContext } from 'react';
import { Text as PlainText, type TextStyle } from 'react-native';

import { openLink } from '@/services/openLink';
import { fontFamily } from '@/theme/tokens';

import { useColor, useInk } from '../basics/useColor';
import { DEEPEST, Depth } from './depth';

/**
 * Shared with the code blocks of MarkdownBody.
 */
export const CODE: TextStyle = { fontFamily: 'Menlo, monospace', fontSize: 13, lineHeight: 20 };

type InlineToken =
  | Tokens.Text
  | Tokens.Escape
  | Tokens.HTML
  | Tokens.Tag
  | Tokens.Link
  | Tokens.Image
  | Tokens.Strong
  | Tokens.Em
  | Tokens.Del
  | Tokens.Codespan
  | Tokens.Br;

/** The words of a line. They take the looks of the Text around them. */
export function Inline({ tokens }: { tokens: Token[] }) {
  const depth = useContext(Depth);
  // Depth 21 and beyond shows the raw source, marks included, which ends the recursion. The
  // deepest Blocks that still draws reads 10 and passes on 11, so ten levels of emphasis remain
  // there.
  if (depth > 2 * DEEPEST) return tokens.map(({ raw }) => raw).join('');
  return (
    <Depth value={depth + 1}>
      {tokens.map((token, index) => (
        <Piece key={index} token={token as InlineToken} />
      ))}
    </Depth>
  );
}

function Piece({ token }: { token: InlineToken }) {
  switch (token.type) {
    case 'strong':
      return (
        <PlainText style={{ fontFamily: fontFamily.bold }}>
          <Inline tokens={token.tokens} />
        </PlainText>
      );
    case 'em':
      return (
        <PlainText style={{ fontStyle: 'italic' }}>
          <Inline tokens={token.tokens} />
        </PlainText>
      );
    case 'del':
      return (
        <PlainText style={{ textDecorationLine: 'line-through' }}>
          <Inline tokens={token.tokens} />
        </PlainText>
      );
    case 'codespan':
      return <Code text={token.text} />;
    case 'link':
    case 'image':
      // An image is not loaded: its description becomes a link to it. With no text, the address
      // itself is shown, so there is something to press. Marks inside a link's text are not drawn
      // as styles.
      return <Link address={token.href} text={token.text || token.href} />;
    case 'br':
      return '\n';
    default:
      // Text that holds further tokens is drawn through them. The rest, such as escapes and HTML
      // tags, shows its text.
      return 'tokens' in token && token.tokens ? <Inline tokens={token.tokens} /> : token.text;
  }
}

function Code({ text }: { text: string }) {
  const backgroundColor = useColor('surface');
  return <PlainText style={[CODE, { backgroundColor, borderRadius: 4 }]}>{text}</PlainText>;
}

function Link({ address, text }: { address: string; text: string }) {
  return (
    <PlainText
      accessibilityRole="link"
      onPress={() => void openLink(address)}
      style={{ color: useInk('accent', 'text'), textDecorationLine: 'underline' }}
    >
      {text}
    </PlainText>
  );
}
