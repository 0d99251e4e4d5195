import { useNavigation } from '@react-navigation/native';
import { View } from 'react-native';

import { CountBadge } from '@/components/basics/CountBadge';
import { IconButton } from '@/components/basics/IconButton';
import { useCart } from '@/contexts/uniforms/CartProvider';

/** Opens the cart, and tells how many pieces are in it. */
export function BagButton() {
  const { navigate } = useNavigation();
  const { totalCount } = useCart();
  return (
    <View>
      <IconButton
        icon="bag-outline"
        label={totalCount > 0 ? `Cart, ${totalCount} in it` : 'Cart'}
        onPress={() => navigate('Cart')}
      />
      <View pointerEvents="none" aria-hidden style={{ position: 'absolute', top: 0, right: 0 }}>
        <CountBadge count={totalCount} most={Infinity} />
      </View>
    </View>
  );
}
