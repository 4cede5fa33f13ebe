#include "game/scene/scene_node.h"

#include "console/debugger.h"
#include "game/core/field.h"
#include "game/render/camera.h"
#include "game/render/gfx.h"

namespace tavrin {
namespace {

// The node's own matrix, turned as the camera is. It stays where it is.
Matrix FacingCamera(const SceneNode& node, const Camera& camera) {
  Matrix matrix = node.local, turn = camera.world;
  matrix.position() = turn.position() = {};
  matrix = matrix * turn;
  matrix.position() = node.local.position();
  return matrix;
}

void DrawChildren(SceneNode* node) {
  // Nodes that are added meanwhile are drawn from the next frame on.
  for (uint32_t i = 0, count = node->children.size(); i < count;) {
    if (node->children[i]->Draw()) {
      ++i;
    } else {
      node->children.erase(node->children.begin() + i);
      --count;
    }
  }
}

void DrawWithChildren(SceneNode* node) {
  const bool depth_test = GfxGetDepthTest();
  if (node->depth_test != -1) GfxSetDepthTest(node->depth_test == 1);
  GfxSetDepthWrite(node->depth_write);

  const Camera* const camera = GetActiveCamera();
  GfxPushMatrix(MatrixStack::kModelView);
  if (node->faces_camera && camera) {
    const Matrix facing = FacingCamera(*node, *camera);
    GfxMultMatrix(MatrixStack::kModelView, facing);
  } else {
    GfxMultMatrix(MatrixStack::kModelView, node->local);
  }
  if (node->tracks_world && camera) node->world = GfxGetModelViewTop() * camera->world;

  node->DrawContent();
  DrawChildren(node);
  GfxPopMatrix(MatrixStack::kModelView);
  GfxSetDepthTest(depth_test);
}

void SceneNodeDrawContent(SceneNode*) {}
void SceneNodeSetOpacity(SceneNode*, float) {}
void SceneNodeActivate(SceneNode* node) { node->active = true; }
void SceneNodeDeactivate(SceneNode* node) { node->active = false; }
const Vector3* SceneNodeGetMatrix1Position(const SceneNode* node) {
  return &node->world.position();
}

}  // namespace

bool SceneNodeDraw(SceneNode* node) {
  if (node->debug_break) console::BreakIntoDebugger();
  const RefPtr<RefCountedObject> owner = node->draw_owner.Lock();
  if (owner && node->pre_draw) node->pre_draw(owner.get(), node);
  if (node->active && node->visible) DrawWithChildren(node);
  if (owner && node->post_draw) node->post_draw(owner.get(), node);
  return node->active;
}

void SceneNodeSetLayer(SceneNode* node, int32_t layer) { node->layer = layer; }

void SceneNode::SetAxisAngle(const Vector4& turn) {
  Matrix matrix = TurnMatrix(turn);
  matrix.position() = local.position();
  SetLocal(matrix);
}

void SceneNode::SetDrawCallbacks(RefCountedObject* owner, DrawCallback pre_draw,
                                 DrawCallback post_draw) {
  draw_owner = owner;
  this->pre_draw = pre_draw;
  this->post_draw = post_draw;
}

GUEST_ALIAS(0x821F5418, SceneNodeConstruct, guest::Construct<SceneNode>);
GUEST_ALIAS(0x821F55A0, SceneNodeDestruct, guest::Destruct<SceneNode>);
GUEST_FUNCTION(0x821F5668, SceneNodeDraw);
GUEST_FUNCTION(0x821F52F0, SceneNodeActivate);
GUEST_FUNCTION(0x821F5308, SceneNodeDeactivate);
GUEST_ALIAS(0x821F5330, SceneNodeSetVisible, SetField<&SceneNode::visible>);
GUEST_ALIAS(0x821F5300, SceneNodeIsVisible, GetField<&SceneNode::visible>);
GUEST_ALIAS(0x821F5328, SceneNodeSetRenderKey, SceneNodeSetLayer);
GUEST_ALIAS(0x821F5318, SceneNodeGetMatrix1, GetField<&SceneNode::world>);
GUEST_FUNCTION(0x821F5320, SceneNodeGetMatrix1Position);
GUEST_ALIAS(0x821F5338, SceneNodeSetAxisAngle, SceneNode::SetAxisAngle);
GUEST_ALIAS(0x821F53E0, SceneNodeSetDrawCallbacks, SceneNode::SetDrawCallbacks);
GUEST_TABLE(SceneNode, 0x8202C700, {kDraw, Fn<SceneNodeDraw>},
            {kDrawContent, Fn<SceneNodeDrawContent>},
            {kIsVisible, Fn<GetField<&SceneNode::visible>>}, {kSetLayer, Fn<SceneNodeSetLayer>},
            {kSetOpacity, Fn<SceneNodeSetOpacity>});

}  // namespace tavrin
